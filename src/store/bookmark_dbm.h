// The bookmarks. A book has at most one at a position.
#pragma once

#include "model/bookmark.h"
#include "model/new_places.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class BookmarkDbm {
public:
    explicit BookmarkDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<Bookmark>> gets(QString bookUrl) const;
    Task<bool> has(Bookmark bookmark) const;
    Task<bool> has2(QString bookUrl, qint64 chapterIndex, qint64 chapterPos) const;
    Task<QStringList> getBookUrls() const;

    // The new row's id. Fails when there is one at this position.
    Task<qint64> add(Bookmark bookmark) const;
    // Copies the bookmarks to another edition of the book, beside those that are there, within another write.
    static void copyAll(store::Connection& connection, const QString& from, const QString& to, const NewPlaces& places);
    // The same for those of the bookmarks that are still there, which move into the chapters of now.
    static void move(
        store::Connection& connection, const QList<Bookmark>& bookmarks, const std::function<qint64(const Bookmark&)>& chapterOf);
    // These return how many bookmarks went.
    Task<qint64> remove(Bookmark bookmark) const;
    Task<qint64> removeAll(QString bookUrl) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
