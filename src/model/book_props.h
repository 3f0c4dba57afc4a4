// What follows from a book's fields. JSON text of another shape than expected reads as empty.
#pragma once

#include "model/book.h"

namespace reader::BookProps {

// The path of a local book. Empty for a name that would lead out of the folder of books, as a shared list may hold it.
QString file(const BookFields& book);

// The book's own reading settings.
Json config(const BookFields& book);
// How far its chapter was read, in characters: pages have other numbers in every window and font. None when the position was
// changed without them.
std::optional<qint64> charactersRead(const BookFields& book);
void setCharactersRead(BookFields& book, std::optional<qint64> characters);
// The voices of its speakers: one object, or a list of objects of which later ones replace earlier entries.
TextMap ttsDice(const QString& json);
inline TextMap bookTtsDice(const BookFields& book) { return ttsDice(book.ttsDices); }

}
