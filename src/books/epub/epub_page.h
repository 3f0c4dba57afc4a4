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
    // Where in the text the elements with an id begin.
    QHash<QString, qsizetype> anchors;

    static EpubPage read(const HtmlNode& page);
    // Reads one of a book's pages, which come in their order and share the numbers of their notes.
    static EpubPage read(const HtmlNode& page, const QString& file, EpubNotes& notes);
    // For a page that can't be parsed.
    static EpubPage withoutTags(const QByteArray& bytes);
};

}
