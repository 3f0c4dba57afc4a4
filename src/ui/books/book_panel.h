// What can be done with one book: on its details page, and in the sheet that its tile opens.
#pragma once

#include "model/book.h"
#include "ui/actions/action.h"

namespace reader::BookPanel {

void open(const BookPtr& book);

// Few when nothing of the book is stored, and none for what is advertised in a book's place.
Actions actions(const BookPtr& book, bool isStored = true);

}
