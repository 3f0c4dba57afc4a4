// Stores where somebody is in a book, as `BookDbm::read` does. Fails when it can't be stored now, which is said on the screen,
// and then goes on trying: the library's disk may come back after the book was closed.
#pragma once

#include "base/task.h"
#include "model/book.h"
#include "model/book_props.h"

namespace reader {

Task<> savePlace(BookPtr book, qint64 index, qint64 page, std::optional<BookProps::Place> place, qint64 reachedAt);

}
