/*
 * Keeps the bookmarks table, where the book's address, the chapter index and the position together
 * say which row is meant. The members hand a lambda or a statement to the database, and those that
 * write pass a BookmarkEvent with it. The static copyAll and move take a Connection instead, so
 * that they can be part of a larger write. Both push a bookmark's position forward until it is out
 * of the way of the others.
 */
#include "store/bookmark_dbm.h"

#include "store/tables.h"

#include <QSet>

namespace reader {

using namespace store;

namespace {
Sql placeOf(const Bookmark& bookmark)
{
    return where(
        "book_url = ? AND chapter_index = ? AND chapter_pos = ?", bookmark.bookUrl, bookmark.chapterIndex, bookmark.chapterPos);
}
}

Task<QList<Bookmark>> BookmarkDbm::gets(QString bookUrl) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::bookmarks, where("book_url = ?", bookUrl)); });
}

Task<bool> BookmarkDbm::has(Bookmark bookmark) const
{
    return m_database->run([=](Connection& c) { return c.exists(tables::bookmarks, placeOf(bookmark)); });
}

Task<bool> BookmarkDbm::has2(QString bookUrl, qint64 chapterIndex, qint64 chapterPos) const
{
    // Fills just the three fields that placeOf compares; the others have no say in the lookup.
    return has({.bookUrl = bookUrl, .chapterIndex = chapterIndex, .chapterPos = chapterPos});
}

Task<QStringList> BookmarkDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM bookmarks"); });
}

Task<qint64> BookmarkDbm::add(Bookmark bookmark) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::bookmarks, bookmark); }, BookmarkEvent {});
}

void BookmarkDbm::copyAll(Connection& c, const QString& from, const QString& to, const NewPlaces& places)
{
    const auto all
        = [&](const QString& url) { return c.select(tables::bookmarks, where("book_url = ?", url), Connection::Damaged::skip); };
    // Where the user comes back to an edition, the bookmarks are known.
    const auto textOf = [](const Bookmark& bookmark) { return std::pair(bookmark.chapterName, bookmark.content); };
    // Holds what the target had at the start. Copies are not added to it, so two bookmarks with
    // equal texts in the source edition both come across.
    QSet<std::pair<QString, QString>> texts;
    QSet<Bookmark> taken;
    for (const Bookmark& bookmark : all(to)) {
        texts.insert(textOf(bookmark));
        taken.insert(bookmark);
    }
    QList<Bookmark> copies;
    for (Bookmark bookmark : all(from)) {
        if (texts.contains(textOf(bookmark)))
            continue;
        bookmark.bookUrl = to;
        bookmark.chapterIndex = places.of(bookmark.chapterIndex);
        while (taken.contains(bookmark))
            ++bookmark.chapterPos;
        taken.insert(bookmark);
        copies.append(bookmark);
    }
    c.insert(tables::bookmarks, copies);
}

void BookmarkDbm::move(Connection& c, const QList<Bookmark>& bookmarks, const std::function<qint64(const Bookmark&)>& chapterOf)
{
    // All bookmarks go before the first one comes: none is in another's way.
    QList<Bookmark> moved = bookmarks;
    // Deletes and filters in one go: a bookmark whose row is no longer there deletes nothing,
    // drops out of the list and is not brought back.
    moved.removeIf([&](const Bookmark& bookmark) { return c.delete_(tables::bookmarks, placeOf(bookmark)) == 0; });
    for (Bookmark& bookmark : moved) {
        // The callback gets the bookmark with its old index, which it may need to find the new
        // one.
        bookmark.chapterIndex = chapterOf(bookmark);
        // With rows at positions 40 and 41 of the chapter, a bookmark that arrives at 40 ends at
        // 42. Each insert comes before the next check, so those moved earlier count as well.
        while (c.exists(tables::bookmarks, placeOf(bookmark)))
            ++bookmark.chapterPos;
        c.insert(tables::bookmarks, bookmark);
    }
}

Task<qint64> BookmarkDbm::remove(Bookmark bookmark) const
{
    return m_database->run([=](Connection& c) { return c.delete_(tables::bookmarks, placeOf(bookmark)); }, BookmarkEvent {});
}

Task<qint64> BookmarkDbm::removeAll(QString bookUrl) const
{
    return m_database->execute({"DELETE FROM bookmarks WHERE book_url = ?", bookUrl}, BookmarkEvent {});
}

}
