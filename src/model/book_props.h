// What follows from a book's fields. JSON text of another shape than expected reads as empty.
#pragma once

#include "model/book.h"

namespace reader::BookProps {

// The path of a local book. Empty for a name that would lead out of the folder of books, as a shared list may hold it.
QString file(const BookFields& book);

// What can be cached and exported: the chapters of comics and audio books hold nothing but addresses.
inline bool hasText(const BookFields& book) { return book.type == BookType::novel; }

// A local book whose file is gone has its texts nowhere else than in the library.
bool isLastCopy(const QString& bookUrl);

// The book's own reading settings.
Json config(const BookFields& book);

// Where a book was left, in characters: a page's number means the same words only in one layout, and a number of characters
// only in one text. Other rules make another text of the same chapter, and so does another script.
struct Place {
    QString chapterUrl;
    qint64 start = 0;
    // The words that begin there. Empty when only the number is known.
    QString words;
    // Of the chapter's text.
    qint64 length = 0;
};
Json toJson(const Place& place);
// None when chapter or page have changed since.
std::optional<Place> place(const BookFields& book);
// For the book's chapter and page.
void setPlace(BookFields& book, const Place& place);
// What the voice was to say next when it had come so far in its chapter, from 0 to 1; none when that isn't known.
std::optional<Place> heard(const BookFields& book, double progress);
void setHeard(BookFields& book, const Place& place);
// Nobody has been in it, neither reading nor listening: its first chapter is not where it was left.
bool isUntouched(const BookFields& book);

// The voices of its speakers: one object, or a list of objects of which later ones replace earlier entries.
TextMap ttsDice(const QString& json);
inline TextMap bookTtsDice(const BookFields& book) { return ttsDice(book.ttsDices); }

}
