// How long the user read and listened: a record for each book, device and hour, and what the statistics make of them.
//
// Bounds are milliseconds since 1970. Both are inclusive, and hold for the beginning of a record.
#pragma once

#include "model/read_record.h"
#include "model/read_record_group.h"
#include "store/database.h"

#include <QStringList>

namespace reader {

class ReadRecordDbm {
public:
    explicit ReadRecordDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    Task<QList<ReadRecord>> getAll() const;
    // The latest record of the hour in which the time lies.
    Task<std::optional<ReadRecord>> getNow(QString bookUrl, QString deviceId, QDateTime time, qint64 type) const;
    Task<QStringList> getBookUrls() const;

    // --- Writing. Records without a book are left out.

    Task<qint64> add(ReadRecord record) const;
    Task<qint64> upsert(ReadRecord record) const;
    // False when the record isn't stored any more; then it stays away.
    Task<bool> update(ReadRecord record) const;
    // Those that are stored already stay as they are. Returns how many were given.
    Task<qint64> upsertAll(QList<ReadRecord> records) const;
    Task<qint64> remove(QString bookUrl) const;
    Task<qint64> removeByName(QString bookName) const;

    // --- Statistics. Records that were summed up hold the whole duration, and otherwise the latest of them.

    // Milliseconds; 0 without records.
    Task<qint64> getTotalDuration(std::optional<qint64> start = {}, std::optional<qint64> end = {}) const;
    // When the first record began; 0 without records.
    Task<qint64> getStartTime(std::optional<qint64> start = {}, std::optional<qint64> end = {}) const;
    // On how many days of the date's week, month or year there was any reading; of all time for the other groups.
    Task<qint64> getReadingDays(ReadRecordGroup group, QDate date) const;
    // A record a day; for a year one a month, and for all time one a year. The earliest comes first.
    Task<QList<ReadRecord>> getRecords(
        ReadRecordGroup group, std::optional<qint64> start = {}, std::optional<qint64> end = {}) const;
    // A record a day, with its book.
    Task<QList<ReadRecord>> getRecordsByBookName(QString bookName) const;
    // A record for each name that books have now, from its first reading to its last, with the book. Editions of the same name
    // count as one. The last read comes first.
    Task<QList<ReadRecord>> getRecordsGroupByBook(std::optional<qint64> start = {}, std::optional<qint64> end = {}) const;

private:
    // The addresses of those that are called so now, and have any time.
    Task<QStringList> editionsOf(QString bookName) const;

    std::shared_ptr<store::Database> m_database;
};

}
