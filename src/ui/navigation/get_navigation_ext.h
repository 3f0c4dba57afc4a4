// Where the program is, and the ways to a book.
#pragma once

#include "model/book.h"
#include "ui/navigation/route_name.h"

namespace reader::GetNavigationExt {

// Whether the topmost page has the name, whatever its parameters.
bool isRoute(const QString& name);

// How the reader's route says where it opens the book.
RouteParameters placeParameters(std::optional<qint64> index, std::optional<double> progress);

// A reader that shows the book of that address goes on with this one.
void updateReader(const QString& bookUrl, const BookPtr& book);

// Opens a book where its type belongs: in the reader, on the read-aloud screen or as a web page. A reader that shows it already
// goes on, and one that shows another book gives way. Without a chapter it opens where it was left. If the library has a book of
// this address, that one is meant: a hit of a search knows nothing of its reader, and what a list shows may be old.
//
// Nobody has to wait; the task ends when the user has left the page that it opened.
Task<> gotoRead(BookPtr book, std::optional<qint64> index = std::nullopt, std::optional<double> progress = std::nullopt);

}
