// Plain-text novels: finds the chapters in the file and stores their texts.
#pragma once

#include "books/book_format.h"
#include "model/chapter_content.h"

namespace reader {

// A new book for the shelf, not yet stored.
BookPtr bookFromTxt(const QString& path);

namespace BookOnTxt {

std::shared_ptr<const BookFile> open(const QString& path);
// Splits the file into `chapters`, stores nothing, and gives their texts.
Task<QList<ChapterContent>> cut(BookPtr book);
// Splits the file into `chapters` and then stores all their texts. Fails when the file is gone and texts are stored:
// they are the last copy.
Task<> loadFromTxt(BookPtr book, OnChapters onChapters = [](const auto&) { });

}

namespace ChapterOnTxt {

// Reads the chapter's text out of the file when it has none.
Task<> loadContentFromTxt(ChapterPtr chapter, BookPtr book);

}

}
