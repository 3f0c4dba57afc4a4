// Brings a book's row from the oldest database layout to the columns that replaced parts of it.
#pragma once

#include "model/book.h"

namespace reader::BookOldProps {

// Changes the record only; the migration writes it.
void from0to4(BookFields& book);

}
