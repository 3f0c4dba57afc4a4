// Where the chapters of a book come from: a site, or a file of a kind that stands here.
//
// A new kind of file needs its family and its line here, and a line in books/book_format.cpp that says how it is read.
#pragma once

#include <QString>

namespace reader {

enum class BookFamily { source, web, txt, epub, unsupported };

constexpr bool isNetwork(BookFamily family) { return family == BookFamily::source || family == BookFamily::web; }
constexpr bool isLocal(BookFamily family) { return !isNetwork(family); }

struct BookFileType {
    BookFamily family;
    // In lower case.
    const char* extension;
    // What its books name as their origin.
    const char* label;
};

inline constexpr BookFileType bookFileTypes[] {
    {BookFamily::txt, ".txt", "TXT"},
    {BookFamily::epub, ".epub", "EPUB"},
};

// By the name's extension.
BookFamily familyOfFile(const QString& fileName);
// Empty for books that come out of no file.
QString labelOf(BookFamily family);

}
