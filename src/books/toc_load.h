// Loads the chapters of a book from the web, with what its page tells of it.
//
// The load fills a copy. Others hold the book meanwhile: they read in it, turn its pages and rename it. From the copy it gets
//   - the chapters as soon as they can be read, page by page, while its reader stays in the same one,
//   - its details once they are stored: the LoadedPart, the site's name, and what the source's rules keep with the book.
// A load that fails leaves neither. On the first one there are no details to lose: they come with the first chapters, and stay.
#pragma once

#include "model/book.h"

namespace reader {

// A book's table of contents may have changed.
struct TocEvent {
    QString bookUrl;
};

namespace TocLoad {

// False when a page of the list failed: the book has what came, or the chapters from before, and some may be missing.
Task<bool> run(BookPtr book, CancelToken load, OnChapters onChapters = {});

}

}
