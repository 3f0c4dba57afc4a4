// The texts of the fetched chapters.
#pragma once

#include "model/chapter_content.h"
#include "model/fts_result.h"
#include "store/database.h"

#include <QMap>
#include <QStringList>

namespace reader {

class ChapterContentDbm {
public:
    explicit ChapterContentDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<std::optional<ChapterContent>> get(QString url, QString bookUrl) const;
    // Whether a text is stored.
    Task<bool> has(QString url, QString bookUrl) const;
    // Whether the chapters that are stored hold a text, by their addresses.
    Task<QMap<QString, bool>> getGains(QString bookUrl) const;
    Task<QStringList> getBookUrls() const;
    // The chapters whose raw or processed text holds the keyword, in whatever case.
    Task<QList<FtsResult>> search(QString bookUrl, QString keyword) const;

    // In place of the one stored. Returns its row id.
    Task<qint64> upsert(ChapterContent content) const;
    // All texts of one book, in place of everything stored of it.
    Task<> upsertAll(QList<ChapterContent> contents) const;

    // These return how many rows changed; none without an address.
    Task<qint64> remove(QString url, QString bookUrl) const;
    Task<qint64> removeBook(QString bookUrl) const;
    // Empties the processed titles and texts, so that they are made anew.
    Task<qint64> removePure(QString bookUrl) const;

private:
    std::shared_ptr<store::Database> m_database;
};

}
