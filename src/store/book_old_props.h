// Old books kept some of their properties in other places than today.
#pragma once

namespace reader {
struct BookFields;
}

namespace reader::BookOldProps {

// Moves them to their own columns.
void from0to4(BookFields& book);

}
