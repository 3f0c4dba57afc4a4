// One file inside an EPUB, parsed the way browsers do, and its text as a page shows it.
#pragma once

#include "books/epub/epub_notes.h"

#include <QHash>

namespace reader {

// XHTML, or the book's own lists. Null when it can't be parsed.
HtmlNode parseEpubPage(const QByteArray& bytes);

struct EpubPage {
    // A line for each paragraph.
    QString text;
    // Where the elements with an id begin in it.
    QHash<QString, qsizetype> anchors;

    static EpubPage read(const HtmlNode& page);
    // One of a book's pages in their order, which share the numbers of their notes.
    static EpubPage read(const HtmlNode& page, const QString& file, EpubNotes& notes);
    // For a page that can't be parsed.
    static EpubPage withoutTags(const QByteArray& bytes);
};

}
