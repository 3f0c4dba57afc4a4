// What an EPUB says of itself: who wrote it, which files are its text, in which order, and where its cover is.
#pragma once

#include "base/html.h"

#include <QHash>
#include <QList>
#include <QString>

#include <optional>

namespace reader {

struct EpubPackage {
    // Files go by their names inside the archive.
    QString path;
    QString title;
    std::optional<QString> author;
    QStringList spine;
    // Pictures that stand where pages belong, with the page to show instead, if there is one.
    QHash<QString, QString> pictures;
    // Pictures, or pages that show one: the surest first.
    QStringList covers;
    // The tables of contents of EPUB 3 and 2; empty where there is none.
    QString navigation;
    QString ncx;

    static EpubPackage read(const QString& path, const HtmlNode& page);

    struct Link {
        QString file;
        std::optional<QString> anchor;
    };
    // A link in one of the book's files, resolved.
    static Link resolve(const QString& from, const QString& link);
};

// Elements in document order by their name, whatever prefix it has.
QList<HtmlNode> findElements(const HtmlNode& root, const QString& name);

}
