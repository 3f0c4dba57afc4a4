// Fired when another source's edition has taken over from a book, with its place, its bookmarks and where it was heard last.
#pragma once

#include "model/book.h"

namespace reader {

struct SuccessorEvent {
    QString formerUrl;
    // With its chapters. Others read in it: whoever goes on there takes a copy.
    BookPtr edition;
};

}
