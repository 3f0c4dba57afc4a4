/*
 * Makes bookmarks, writes them as JSON and derives the id on which the header's equality and hash
 * rest.
 */
#include "model/bookmark.h"

#include "settings/date_time_ext.h"

namespace reader {

Bookmark Bookmark::empty() { return {.createAt = QDateTime::currentMSecsSinceEpoch()}; }

Json Bookmark::toJson() const
{
    return {{"createAt", createAt}, {"bookUrl", bookUrl}, {"bookName", bookName}, {"bookAuthor", bookAuthor},
        {"chapterIndex", chapterIndex}, {"chapterPos", chapterPos}, {"chapterName", chapterName}, {"bookText", bookText},
        {"content", content}};
}

// Chapter 3, position 120 of book "b" gives "b-3-120". One arg call fills all three places, so a
// "%2" within an address stays as it is.
QString Bookmark::id() const { return QStringLiteral("%1-%2-%3").arg(bookUrl, QString::number(chapterIndex), QString::number(chapterPos)); }

QString Bookmark::ago() const { return DateTimeExt::ago(QDateTime::fromMSecsSinceEpoch(createAt)); }

}
