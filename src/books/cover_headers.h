// What a site is told when it is asked for a book's cover.
#pragma once

#include "base/task.h"
#include "model/book.h"

namespace reader {

// A cover that the user took from elsewhere isn't the source's, and knows nothing of the book's page.
Task<TextMap> coverHeaders(BookPtr book, QString url);

}
