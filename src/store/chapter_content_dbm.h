// The texts of the fetched chapters.
#pragma once

#include "model/book_texts.h"
#include "model/chapter.h"
#include "model/chapter_content.h"
#include "model/fts_result.h"
#include "store/database.h"

#include <QHash>
#include <QMap>
#include <QStringList>

namespace reader {

class ChapterContentDbm {
public:
    explicit ChapterContentDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<std::optional<ChapterContent>> get(QString url, QString bookUrl) const;
    // All texts of a book, by the addresses of their chapters.
    Task<QHash<QString, ChapterContent>> gets(QString bookUrl) const;
    // Whether the chapters that are stored hold a text, by their addresses.
    Task<QMap<QString, bool>> getGains(QString bookUrl) const;
    Task<QStringList> getBookUrls() const;
    // How many texts there are of each of these books.
    Task<QHash<QString, qint64>> counts(QStringList bookUrls) const;
    // The chapters whose raw or processed text holds the keyword, in whatever case.
    Task<QList<FtsResult>> search(QString bookUrl, QString keyword) const;

    // Stores the text in place of the one that is there. Returns its row id.
    Task<qint64> upsert(ChapterContent content) const;
    // Stores all texts of one book, in place of everything that is there of it.
    Task<> upsertAll(QList<ChapterContent> contents) const;
    // Takes the texts along to the chapters that the book has from now on, with the addresses that they had. A text follows its
    // chapter when that address is gone; what another chapter had where one is now goes.
    Task<> follow(QList<ChapterPtr> chapters, QHash<QString, QString> formerUrls) const;
    // The user wants to read the book offline: from now on only the user deletes its texts.
    Task<> keep(QString bookUrl) const;
    // What is known of the book's texts; none when there are none. Those that came without a note, with an older program, count
    // as kept: somebody may have wanted them.
    static std::optional<BookTexts> noteOf(store::Connection& connection, const QString& bookUrl);

    // These return how many rows changed; none without an address.
    Task<qint64> remove(QString url, QString bookUrl) const;
    Task<qint64> removeBook(QString bookUrl) const;
    // The same within another write.
    static qint64 removeBooks(store::Connection& connection, const QStringList& bookUrls);
    // Empties the processed titles and texts, so that they are made anew.
    Task<qint64> removePure(QString bookUrl) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
