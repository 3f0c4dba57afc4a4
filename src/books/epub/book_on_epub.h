// EPUB books: reads the whole file at once, with its author, cover, table of contents and texts.
#pragma once

#include "books/book_format.h"

namespace reader {

// A new book for the shelf, not yet stored.
BookPtr bookFromEpub(const QString& path);

namespace BookOnEpub {

std::shared_ptr<const BookFile> open(const QString& path);
Task<> cut(BookPtr book, std::shared_ptr<const BookFile> file);
// Makes the covers of books whose files came without them, from a net disk or a backup. They are shown as they come.
Task<> makeMissingCovers();

}

namespace ChapterOnEpub {

// Loads the text from the stored ones, or else from the file.
Task<> loadContentFromEpub(ChapterPtr chapter, BookPtr book);

}

}
