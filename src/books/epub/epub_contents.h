// The table of contents of an EPUB: a list of links in EPUB 3, points within points in EPUB 2.
#pragma once

#include "books/epub/epub_archive.h"
#include "books/epub/epub_package.h"

namespace reader {

// An entry of the table, before its text was read.
struct EpubHeading {
    QString title;
    // The link as the list gives it.
    EpubPackage::Link target;
    // The real name of the file that the link leads to.
    QString page;
    QList<EpubHeading> children;
};

// Reads the table without the entries whose pages the book lacks. Empty when it lacks most of them.
QList<EpubHeading> readEpubContents(EpubArchive& archive, const EpubPackage& package);

// The real name of the page that a link leads to, if there is one.
QString findEpubPage(const EpubArchive& archive, const EpubPackage& package, const QString& file);

// The words of a heading.
QString epubTitle(const HtmlNode& node);

}
