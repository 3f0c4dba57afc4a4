// An EPUB file as a reader sees it: who wrote it, its cover, and its nested table of contents with the text of each entry.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <optional>

namespace reader {

struct EpubEntry {
    QString title;
    // The file inside the book, and the place in it.
    QString fileName;
    std::optional<QString> anchor;
    // A line for each paragraph.
    QString text;
    QList<EpubEntry> children;
};

struct EpubFile {
    QString title;
    std::optional<QString> author;
    // An encoded picture; empty when there is none.
    QByteArray cover;
    QList<EpubEntry> entries;

    // Any thread. Throws what is wrong with the file.
    static EpubFile read(const QString& path);
    // The cover alone takes a small part of the time.
    static QByteArray readCover(const QString& path);
};

}
