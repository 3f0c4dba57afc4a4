// Where the program is, and the ways to a book.
#pragma once

#include "model/book.h"

namespace reader::GetNavigationExt {

// Whether the topmost page has the name, whatever its parameters.
bool isRoute(const QString& name);

// Opens a book where its type belongs: in the reader, on the read-aloud screen or as a web page. A reader that is open
// already is used again. Without a chapter it opens where it was left.
void gotoRead(const BookPtr& book, std::optional<qint64> index = std::nullopt, std::optional<double> progress = std::nullopt);

}
