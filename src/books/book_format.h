// How books are read out of each kind of file that base/book_family.h lists.
#pragma once

#include "base/book_family.h"
#include "model/book.h"

namespace reader {

// A book's file with what has been read of it.
class BookFile {
public:
    virtual ~BookFile() = default;
    // The whole text, by which editions are told from other books. Any thread.
    virtual QString text() const = 0;
};

struct BookFormat {
    BookFamily family;
    // Any thread. Throws what is wrong with the file.
    std::shared_ptr<const BookFile> (*open)(const QString& path);
    // Fills a copy of the book: books/toc_load.h says what the book itself gets of it.
    Task<> (*loadChapters)(BookPtr book, OnChapters onChapters);
    Task<> (*loadContent)(ChapterPtr chapter, BookPtr book);
    // The user's rules find the chapters, and it may be no book at all. Other files bring their contents and clean texts, and are
    // read whole when they are opened.
    bool isPlainText;
    // The cover comes out of the file.
    bool coverEmbedded;

    // For the shelf, not yet stored.
    BookPtr newBook(const QString& path) const;

    // Null for books that come out of no file.
    static const BookFormat* of(BookFamily family);
    // Throws Error for a file of another kind.
    static const BookFormat& ofFile(const QString& fileName);
};

}
