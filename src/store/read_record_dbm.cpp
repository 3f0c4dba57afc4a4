/*
 * Keeps reading times in the readRecord table and sums them by day, month, year or book. The sums
 * are built in SQL by summed and summedByBook, which leave out groups without any duration. Names,
 * groups and covers come from the books and book_groups tables, which are asked through
 * Dbm::dataDatabase() in a job of its own, so no query joins the two sides: records are fetched
 * first and carried over by value. There withBooks gives each record its book and present name,
 * and only then can mergedByName join editions by that name.
 */
#include "store/read_record_dbm.h"

#include "model/book_names.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// Adds a bound to the caller's terms only where one is given. Both look at start_time, so a record
// that began at 09:55 and ran past an end of 10:00 counts in full.
Sql boundsOf(std::optional<qint64> start, std::optional<qint64> end, std::vector<Sql> terms = {})
{
    if (start)
        terms.emplace_back("start_time >= ?", *start);
    if (end)
        terms.emplace_back("start_time <= ?", *end);
    return allOf(terms);
}

Sql periodOf(ReadRecordGroup group, QDate date)
{
    switch (group) {
    case ReadRecordGroup::week: {
        // Qt counts Monday as 1 and Sunday as 7, so a Wednesday goes back by 1 - 3 = -2 days and a
        // Monday stays. The end is the start of the next Monday by the calendar, not 168 hours
        // later, which differs in a week with a clock change.
        const QDate monday = date.addDays(1 - date.dayOfWeek());
        return {"start_time >= ? AND start_time < ?", monday.startOfDay().toMSecsSinceEpoch(),
            monday.addDays(7).startOfDay().toMSecsSinceEpoch()};
    }
    case ReadRecordGroup::month:
        return {"year = ? AND month = ?", date.year(), date.month()};
    case ReadRecordGroup::year:
        return {"year = ?", date.year()};
    case ReadRecordGroup::day:
    case ReadRecordGroup::all:
        break;
    }
    return "TRUE";
}

// One record for each group of rows, in the order of the columns that make the groups.
QList<ReadRecord> summed(Connection& c, const Sql& condition, const QByteArray& columns)
{
    // MAX decides from which row SQLite takes the other columns.
    const auto sql = Sql("SELECT *, SUM(duration) AS total, MAX(start_time) FROM readRecord") + where(condition)
        + Sql("GROUP BY " + columns + " HAVING total > 0") + orderBy(columns);
    return c.map(sql, [](const Row& row) {
        auto record = row.record(tables::readRecord);
        // The record comes from the group's latest row, with that row's own duration. Two rows of
        // 20 and 40 minutes must give 60, so the total replaces it.
        record.duration = row.get<qint64>("total");
        return record;
    });
}

// The same for each book, but from when it was begun.
QList<ReadRecord> summedByBook(Connection& c, const Sql& condition)
{
    // summed hands out the start of the latest row, while this query finds the earliest one that
    // has any duration. For rows that begin at 100, 200 and 300 with durations of 0, 50 and 70,
    // the record first says 300 and then 200, with a duration of 120. Both queries need the same
    // condition and the same limit on the sum, so that they speak of the same books.
    QHash<QString, qint64> starts;
    c.forEach(Sql("SELECT book_url, MIN(start_time) FILTER (WHERE duration > 0) FROM readRecord") + where(condition)
            + Sql("GROUP BY book_url HAVING SUM(duration) > 0"),
        [&](const Row& row) { starts[row.get<QString>(0)] = row.get<qint64>(1); });
    auto records = summed(c, condition, "book_url");
    for (ReadRecord& record : records)
        record.startTime = starts.value(record.bookUrl, record.startTime);
    return records;
}

// What books of the library were called before, with what they are called now. What another one is called now is that one's.
QHash<QString, QString> formerNames(Connection& data)
{
    QHash<QString, QString> names;
    data.forEach("SELECT name, renamed, read_config FROM books WHERE read_config LIKE '%Name%'", [&](const Row& row) {
        const BookFields book {
            .name = row.get<QString>(0), .readConfig = row.get<QString>(2), .renamed = row.get<qint64>(1) != 0};
        for (const QString& name : BookNames::all(book))
            names[name] = book.name;
    });
    // If one book was renamed from A to B and a different one is called A now, records named A
    // must not be shown as B.
    for (const QString& name : data.column<QString>({"SELECT DISTINCT name FROM books WHERE name IN ?", names.keys()}))
        names.remove(name);
    return names;
}

// Under the names that they have now. Books that the library no longer has are made up from the record.
QList<ReadRecord> withBooks(Connection& data, QList<ReadRecord> records)
{
    QStringList urls;
    for (const auto& record : records)
        urls += record.bookUrl;
    const auto hiddenGroups = data.column<qint64>("SELECT group_id FROM book_groups WHERE show = 0");

    QHash<QString, BookPtr> books;
    for (const auto& book : data.select<Book>(tables::books, where("book_url IN ?", urls))) {
        book->isInHiddenGroup = hiddenGroups.contains(book->group);
        books[book->bookUrl] = book;
    }
    const auto names = formerNames(data);
    for (auto& record : records) {
        // The lookup leaves a null entry for an address that the library lacks, and the reference
        // lets the book made below fill it. Later records with the same address then share that
        // one Book.
        auto& book = books[record.bookUrl];
        if (!book)
            book = std::make_shared<Book>(
                BookFields {.bookUrl = record.bookUrl, .name = names.value(record.bookName, record.bookName)});
        record.book = book;
        if (!book->name.isEmpty())
            record.bookName = book->name;
    }
    return records;
}

// Which of two editions stands for both: the one on the shelf, and among several the finished one.
bool isBetter(const Book& book, const Book& other)
{
    // Pairs compare the shelf first and look at isRead only on a tie, so an unread book on the
    // shelf beats a finished one off it. Full equality gives false, which leaves the earlier book
    // in place.
    return std::pair(book.shelf, book.isRead()) > std::pair(other.shelf, other.isRead());
}

QList<ReadRecord> mergedByName(const QList<ReadRecord>& records)
{
    QList<ReadRecord> merged;
    // Holds indexes into merged, since references into the list would go stale when it grows.
    QHash<QString, qsizetype> places;
    for (const auto& record : records) {
        const auto place = places.value(record.bookName, -1);
        if (place < 0) {
            places[record.bookName] = merged.size();
            merged += record;
            // endTime is the key of the final sort. Taking the later of the two keeps it from
            // lying before the start, and merging preserves that, as the start only moves back and
            // the end only forward.
            merged.last().endTime = std::max(record.startTime, record.endTime);
            continue;
        }
        auto& kept = merged[place];
        kept.duration += record.duration;
        kept.startTime = std::min(kept.startTime, record.startTime);
        kept.endTime = std::max(kept.endTime, record.endTime);
        // After a swap, other holds the book that lost, so the lines below work for either
        // outcome: the winner counts as hidden if one of the two was, and takes the loser's cover
        // when it has none.
        BookPtr other = record.book;
        if (isBetter(*other, *kept.book))
            std::swap(kept.book, other);
        kept.book->isInHiddenGroup |= other->isInHiddenGroup;
        if (kept.book->coverUrl.isEmpty())
            kept.book->coverUrl = other->coverUrl;
    }
    std::ranges::sort(merged, std::greater(), &ReadRecord::endTime);
    return merged;
}

}

Task<QList<ReadRecord>> ReadRecordDbm::getAll() const
{
    return m_database->run([](Connection& c) { return c.select(tables::readRecord); });
}

Task<std::optional<ReadRecord>> ReadRecordDbm::getNow(QString bookUrl, QString deviceId, QDateTime time, qint64 type) const
{
    // Hours are matched by the local clock, so the calendar columns have to be filled from local
    // time as well. At 10:00 the record of 09:59 no longer matches.
    const auto local = time.toLocalTime();
    const Sql ofThisHour("device_id = ? AND type = ? AND book_url = ? AND year = ? AND month = ? AND day = ? AND hour = ?",
        deviceId, type, bookUrl, local.date().year(), local.date().month(), local.date().day(), local.time().hour());
    return m_database->run(
        [=](Connection& c) { return c.selectOne(tables::readRecord, where(ofThisHour) + orderBy("start_time DESC")); });
}

Task<QStringList> ReadRecordDbm::getBookUrls() const
{
    return m_database->run([](Connection& c) { return c.column<QString>("SELECT DISTINCT book_url FROM readRecord"); });
}

Task<qint64> ReadRecordDbm::add(ReadRecord record) const
{
    if (record.bookUrl.isEmpty())
        co_return 0;
    co_return co_await m_database->run([=](Connection& c) { return c.insert(tables::readRecord, record); });
}

Task<qint64> ReadRecordDbm::upsert(ReadRecord record) const
{
    if (record.bookUrl.isEmpty())
        co_return 0;
    co_return co_await m_database->run([=](Connection& c) { return c.upsert(tables::readRecord, record); });
}

Task<bool> ReadRecordDbm::update(ReadRecord record) const
{
    return m_database->run([=](Connection& c) { return c.replace(tables::readRecord, record) > 0; });
}

Task<qint64> ReadRecordDbm::upsertAll(QList<ReadRecord> records) const
{
    records.removeIf([](const ReadRecord& record) { return record.bookUrl.isEmpty(); });
    if (records.isEmpty())
        co_return 0;
    co_return co_await m_database->run([=](Connection& c) {
        c.insertOrIgnore(tables::readRecord, records);
        // Counts what was left after the filter, including records that the insert ignored: of
        // three given, one without an address and one stored already, the result is 2.
        return qint64(records.size());
    });
}

Task<qint64> ReadRecordDbm::remove(QString bookUrl) const
{
    return m_database->execute({"DELETE FROM readRecord WHERE book_url = ?", bookUrl});
}

Task<qint64> ReadRecordDbm::removeByName(QString bookName) const
{
    // Must come before the deletion, as the list is derived from the rows themselves. Deleting by
    // address also takes rows written under a former name, while editions whose durations add up
    // to 0 aren't listed and keep theirs.
    const QStringList urls = co_await editionsOf(bookName);
    co_return co_await m_database->execute({"DELETE FROM readRecord WHERE book_url IN ?", urls}, ShelfEvent {});
}

Task<QStringList> ReadRecordDbm::editionsOf(QString bookName) const
{
    const auto records = co_await m_database->run([](Connection& c) { return summedByBook(c, "TRUE"); });
    co_return co_await Dbm::dataDatabase()->run([=](Connection& c) {
        QHash<QString, QString> present;
        c.forEach(
            "SELECT book_url, name FROM books", [&](const Row& row) { present[row.get<QString>(0)] = row.get<QString>(1); });
        const auto former = formerNames(c);
        QStringList urls;
        for (const auto& record : records) {
            // A book in the library goes by its present name. The record's own name, looked up
            // among former ones, counts only for an address without a name there: a record called
            // Old of a deleted edition is found under New once another book was renamed from Old
            // to New.
            const QString known = present.value(record.bookUrl);
            if ((known.isEmpty() ? former.value(record.bookName, record.bookName) : known) == bookName)
                urls += record.bookUrl;
        }
        return urls;
    });
}

Task<qint64> ReadRecordDbm::getTotalDuration(std::optional<qint64> start, std::optional<qint64> end) const
{
    return m_database->run([=](Connection& c) {
        // SUM over no rows is NULL in SQL, hence the fallback to 0.
        return c.value<qint64>(Sql("SELECT SUM(duration) FROM readRecord") + where(boundsOf(start, end))).value_or(0);
    });
}

Task<qint64> ReadRecordDbm::getStartTime(std::optional<qint64> start, std::optional<qint64> end) const
{
    return m_database->run([=](Connection& c) {
        // Unlike in summedByBook, a row without duration can give the start here.
        return c.value<qint64>(Sql("SELECT MIN(start_time) FROM readRecord") + where(boundsOf(start, end))).value_or(0);
    });
}

Task<qint64> ReadRecordDbm::getReadingDays(ReadRecordGroup group, QDate date) const
{
    // Makes one number of a date, 2024-03-09 becoming 20240309, so that the hours, devices and
    // books of a day count once.
    const auto sql = Sql("SELECT COUNT(DISTINCT year * 10000 + month * 100 + day) FROM readRecord")
        + where(allOf({"duration > 0", periodOf(group, date)}));
    try {
        // Awaiting inside the try matters: if the task were handed on instead, a failure would
        // surface at the caller and pass by the catch below.
        co_return co_await m_database->run([=](Connection& c) { return c.value<qint64>(sql).value_or(0); });
    } catch (...) {
        qWarning().noquote() << "--> reading days failed: " + currentErrorText();
        co_return 0;
    }
}

Task<QList<ReadRecord>> ReadRecordDbm::getRecords(
    ReadRecordGroup group, std::optional<qint64> start, std::optional<qint64> end) const
{
    // The group sets only how finely to sum; the period comes from the bounds. The year is part of
    // each grouping, as March of one year would otherwise be added to March of the next.
    const char* const columns = group == ReadRecordGroup::all ? "year"
        : group == ReadRecordGroup::year                      ? "year, month"
                                                              : "year, month, day";
    // No clock tells other years, but a damaged file may: whoever draws them all would never end.
    const auto condition = boundsOf(start, end, {"year BETWEEN 1970 AND 2199"});
    return m_database->run([=](Connection& c) { return summed(c, condition, columns); });
}

Task<QList<ReadRecord>> ReadRecordDbm::getRecordsByBookName(QString bookName) const
{
    const QStringList urls = co_await editionsOf(bookName);
    // Groups by date across all editions: 20 minutes in one and 10 in another on the same day make
    // one record of 30. It carries the address of the edition whose row began last, and so gets
    // that one's book.
    const auto records
        = co_await m_database->run([=](Connection& c) { return summed(c, {"book_url IN ?", urls}, "year, month, day"); });
    co_return co_await Dbm::dataDatabase()->run([=](Connection& c) { return withBooks(c, records); });
}

Task<QList<ReadRecord>> ReadRecordDbm::getRecordsGroupByBook(std::optional<qint64> start, std::optional<qint64> end) const
{
    const auto records = co_await m_database->run([=](Connection& c) { return summedByBook(c, boundsOf(start, end)); });
    co_return co_await Dbm::dataDatabase()->run([=](Connection& c) { return mergedByName(withBooks(c, records)); });
}

}
