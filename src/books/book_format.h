// How books are read out of each kind of file that base/book_family.h lists.
#pragma once

#include "base/book_family.h"
#include "model/book.h"

namespace reader {

// A book's file with what has been read of it.
class BookFile {
public:
    explicit BookFile(QString path) : path(std::move(path)) { }
    virtual ~BookFile() = default;
    const QString path;
    // The whole text, by whose lines a newer edition is told from other books. Any thread.
    virtual QString text() const = 0;
};

struct BookFormat {
    BookFamily family;
    // Any thread. Throws what is wrong with the file.
    std::shared_ptr<const BookFile> (*open)(const QString& path);
    // Fills the book with what the file tells of it, and with chapters that have their texts. Stores nothing but a cover. Without
    // a file it opens the book's own.
    Task<> (*cut)(BookPtr book, std::shared_ptr<const BookFile> file);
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
