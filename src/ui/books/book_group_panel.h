// The sheet with what can be done to one group of the shelf.
#pragma once

#include "model/book_group.h"
#include "ui/actions/action.h"

namespace reader::BookGroupPanel {

void open(const BookGroupPtr& group);

Actions actions(const BookGroupPtr& group);

}
