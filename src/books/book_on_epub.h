// EPUB books: reads the whole file once and stores its author, cover, table of contents and texts.
#pragma once

#include "books/book_format.h"

namespace reader {

// A new book for the shelf, not yet stored.
BookPtr bookFromEpub(const QString& path);

namespace BookOnEpub {

std::shared_ptr<const BookFile> open(const QString& path);
// Fails when the file can't be read.
Task<> loadFromEpub(BookPtr book, OnChapters onChapters = [](const auto&) { });
// Of books whose files came without them, from a net disk or a backup. They are shown as they come.
Task<> makeMissingCovers();

}

namespace ChapterOnEpub {

// From the stored texts, or else from the file.
Task<> loadContentFromEpub(ChapterPtr chapter, BookPtr book);

}

}
