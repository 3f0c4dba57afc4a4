// Books of a book source: its rules find their chapters and texts on the site.
#pragma once

#include "model/book.h"

namespace reader {

namespace BookOnSource {

// Fails when the user no longer has the source.
Task<> loadFromSource(BookPtr book, OnChapters onChapters);

}

namespace ChapterOnSource {

// Without the source the chapter is read as a web page.
Task<> loadContentFromSource(ChapterPtr chapter, BookPtr book);

}

}
