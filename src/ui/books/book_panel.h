// What can be done with one book: on its details page, and in the sheet that its tile opens.
#pragma once

#include "model/book.h"
#include "ui/actions/action.h"

namespace reader::BookPanel {

void open(const BookPtr& book);

// What can be done with the book: little when nothing of it is stored, and nothing with what is advertised in a book's place.
Actions actions(const BookPtr& book, bool isStored = true);

}
