// Plain-text novels: finds the chapters in the file.
#pragma once

#include "books/book_format.h"

namespace reader {

// A new book for the shelf, not yet stored.
BookPtr bookFromTxt(const QString& path);

namespace BookOnTxt {

std::shared_ptr<const BookFile> open(const QString& path);
Task<> cut(BookPtr book, std::shared_ptr<const BookFile> file);

}

namespace ChapterOnTxt {

// Reads the chapter's text out of the file when it has none.
Task<> loadContentFromTxt(ChapterPtr chapter, BookPtr book);

}

}
