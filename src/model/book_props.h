// What a book keeps as JSON text. Text of another shape reads as empty.
#pragma once

#include "model/book.h"

namespace reader::BookProps {

// The book's own reading settings.
Json config(const BookFields& book);
// The voices of its speakers: one object, or a list of objects of which later ones replace earlier entries.
TextMap ttsDice(const QString& json);

}
