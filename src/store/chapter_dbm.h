// The tables of contents of all books, and which chapters were read and fetched.
#pragma once

#include "model/book.h"
#include "model/new_places.h"
#include "store/database.h"

#include <QHash>
#include <QMap>
#include <QStringList>

namespace reader {

class ChapterDbm {
public:
    explicit ChapterDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // In the order of the book, each with its place as its index.
    Task<QList<ChapterPtr>> gets(QString bookUrl) const;
    // Null when there is none.
    Task<ChapterPtr> get(QString bookUrl, QString url) const;
    Task<QStringList> getBookUrls() const;
    // Where the library has a chapter of somebody's older list: sites put new ones before it.
    Task<qint64> placeOf(ChapterPtr chapter) const;
    // The same within another write.
    static qint64 placeOf(store::Connection& connection, const ChapterFields& chapter);

    // Stores the chapters in place of those with the same addresses.
    Task<> upsertAll(QList<ChapterPtr> chapters) const;
    // Stores the book's whole table of contents in place of the old one. `formerUrls` has the address that each chapter has in
    // the library by now, by its new one, also where both are the same; new chapters have none. What was read stays so, and the
    // reader, the listener and the bookmarks stay in their chapters.
    Task<> replaceAll(QString bookUrl, QList<ChapterPtr> chapters, QHash<QString, QString> formerUrls) const;
    // The same within another write, which moves all but the marks of what was read.
    static void replaceAll(store::Connection& connection, const QString& bookUrl, QList<ChapterFields> chapters,
        const QHash<QString, QString>& formerUrls);
    // Marks in another edition of the book what was read in this one, within another write.
    static void copyRead(store::Connection& connection, const QString& from, const QString& to, const NewPlaces& places);
    // Returns how many chapters went; none without an address.
    Task<qint64> remove(QString bookUrl) const;

    // These mark the object and each row with its address, in other books too, and tell whether there was one.
    Task<bool> read(ChapterPtr chapter) const;
    // The text lies in the content cache.
    Task<bool> gain(ChapterPtr chapter) const;
    // The text lies in the content cache no more, and the chapter counts as unread.
    Task<bool> removeGain(ChapterPtr chapter) const;

    // Marks the book's loaded chapters as fetched or not, as ChapterContentDbm::getGains tells it. Returns how many rows
    // were marked.
    Task<qint64> updateGains(BookPtr book, QMap<QString, bool> gains) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
