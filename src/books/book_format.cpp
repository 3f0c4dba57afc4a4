/*
 * Ties each kind of book file to the functions that open it, cut it into chapters and load a
 * chapter's text. Callers get a line of one constant table, by family through `of` or by file name
 * through `ofFile`, and call through its pointers. `newBook` makes the bare book to begin with.
 */
#include "books/book_format.h"

#include "books/epub/book_on_epub.h"
#include "books/import/import_error.h"
#include "books/txt/book_on_txt.h"

#include <QFileInfo>

namespace reader {

namespace {

constexpr BookFormat formats[] {
    {
        .family = BookFamily::txt,
        .open = BookOnTxt::open,
        .cut = BookOnTxt::cut,
        .loadContent = ChapterOnTxt::loadContentFromTxt,
        .isPlainText = true,
        .coverEmbedded = false,
    },
    {
        .family = BookFamily::epub,
        .open = BookOnEpub::open,
        .cut = BookOnEpub::cut,
        .loadContent = ChapterOnEpub::loadContentFromEpub,
        .isPlainText = false,
        .coverEmbedded = true,
    },
};

constexpr const BookFormat* find(BookFamily family)
{
    const auto format = std::ranges::find(formats, family, &BookFormat::family);
    return format == std::end(formats) ? nullptr : format;
}

static_assert(std::ranges::all_of(bookFileTypes, [](const BookFileType& type) { return find(type.family) != nullptr; }),
    "each kind of book file needs a line here");

}

BookPtr BookFormat::newBook(const QString& path) const
{
    // For "Tale.v2.txt" the name is "Tale.v2", as only the last ending goes. Address and origin
    // are both the path; from the origin `BookOnRead::family` finds the family again.
    auto book = std::make_shared<Book>();
    book->name = QFileInfo(path).completeBaseName();
    book->bookUrl = book->origin = path;
    book->originName = labelOf(family);
    book->shelf = true;
    return book;
}

const BookFormat* BookFormat::of(BookFamily family) { return find(family); }

const BookFormat& BookFormat::ofFile(const QString& fileName)
{
    if (const BookFormat* format = find(familyOfFile(fileName)))
        return *format;
    throw ImportError("common_unsupported");
}

}
