/*
 * Keeps a JSON copy of the reading records in the texts' database, and brings records from such a
 * copy or from another database back in. To write the copy, update selects the rows in a fixed
 * order and hands them to write, which leaves the file alone when its text would be the same. Both
 * ways back end in add, where a record that is known already is replaced only by one of longer
 * duration. Damaged rows or entries are passed over, so that the others still come through.
 */
#include "books/backup/reading_time_file.h"

#include "base/save_file.h"
#include "books/backup/library_files.h"
#include "model/json_fields.h"
#include "model/read_record.h"
#include "settings/folder.h"
#include "store/dbm.h"
#include "store/quarantine.h"
#include "store/reader_database.h"
#include "store/tables.h"

namespace reader {

namespace {

using Records = QList<ReadRecord>;

// The names have to match those that toJson writes, because addTo reads back what write has saved.
ReadRecord recordOf(const Json& json)
{
    using namespace jsonFields;
    return {.userId = text(json, "userId"),
        .deviceId = text(json, "deviceId"),
        .bookUrl = text(json, "bookUrl"),
        .type = number(json, "type"),
        .deviceName = text(json, "deviceName"),
        .bookName = text(json, "bookName"),
        .origin = text(json, "origin"),
        .startTime = number(json, "startTime"),
        .endTime = number(json, "endTime"),
        .duration = number(json, "duration"),
        .year = number(json, "year"),
        .month = number(json, "month"),
        .week = number(json, "week"),
        .day = number(json, "day"),
        .hour = number(json, "hour")};
}

QByteArray read(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Records with equal keys are one record. The duration isn't part of the key, since add compares
// it.
QStringList keyOf(const ReadRecord& record)
{
    return {record.userId, record.deviceId, record.bookUrl, QString::number(record.startTime), QString::number(record.type)};
}

void write(const Records& records)
{
    QByteArrayList lines;
    for (const ReadRecord& record : records)
        lines += toUtf8(record.toJson());
    const QByteArray text = "[\n" + lines.join(",\n") + "\n]\n";
    const QString place = LibraryFiles::placeOf(ReadingTimeFile::path);
    // Without records no file is begun, but one that exists is overwritten with an empty list.
    if (text == read(place) || (records.isEmpty() && !QFile::exists(place)))
        return;
    Folder::data().directory();
    saveFile(place, text, ownerOnly);
}

void add(store::Connection& content, Records records)
{
    QHash<QStringList, qint64> known;
    for (const ReadRecord& record : content.select(store::tables::readRecord, {}, store::Connection::Damaged::skip))
        known[keyOf(record)] = record.duration;
    // An unknown record counts as -1, so that even one of duration 0 is added. With 120 known, a
    // coming 120 or 90 is dropped and 150 is stored.
    records.removeIf([&](const ReadRecord& record) { return known.value(keyOf(record), -1) >= record.duration; });
    // A file in which nothing changes keeps its time.
    if (!records.isEmpty())
        content.upsert(store::tables::readRecord, records);
}

}

Task<> ReadingTimeFile::update()
{
    try {
        Records records = co_await Dbm::contentDatabase()->run([](store::Connection& c) {
            // The last file may know more than what could be read of a damaged library.
            if (const QString place = LibraryFiles::placeOf(path); store::hasSetAside(c) && QFile::exists(place))
                guarded("adding the last known reading time", [&] { addTo(c, place); });
            // Sorted by all the fields of keyOf, so that the same records give the same text. In a
            // changing order write would save the file anew and give it a new time.
            return c.select(store::tables::readRecord, store::orderBy("start_time, book_url, type, device_id, user_id"),
                store::Connection::Damaged::skip);
        });
        co_await runOnPool([records = std::move(records)] { write(records); });
    } catch (...) {
        qWarning().noquote() << "--> the reading time stays behind:" << currentErrorText();
    }
}

void ReadingTimeFile::addTo(store::Connection& content, const QString& file)
{
    const auto list = parseJson(read(file));
    if (!list || !list->is_array())
        throw Error(file + u": no list"_qs);
    Records records;
    for (const Json& entry : *list) {
        // A damaged record costs itself alone.
        guarded("reading a record of the reading time", [&] { records += recordOf(jsonFields::object(entry)); });
    }
    records.removeIf([](const ReadRecord& record) { return record.bookUrl.isEmpty(); });
    add(content, records);
}

void ReadingTimeFile::addRecords(store::Connection& content, const QString& database)
{
    Records records;
    // If the other database can't be opened, the list stays empty and add changes nothing.
    guarded("reading the reading time", [&] {
        store::Connection connection(database, store::Connection::Mode::existing);
        records = connection.select(store::tables::readRecord, {}, store::Connection::Damaged::skip);
    });
    add(content, records);
}

}
