/*
 * Counts the time with a book from countStart up to now, less pausedTotal, and adds it to the
 * record's duration. Only durationRecordEnd does that sum: update and pause call it, and skip is a
 * pause followed by a resume. A pausedAt above 0 marks a paused record, which update, pause, skip
 * and end give back unchanged. Records are passed by value, so a caller that keeps its old copy
 * would count the same time again.
 */
#include "books/book_on_read.h"

#include "settings/device_info_ext.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"

#include <QDebug>

namespace reader {

namespace {

constexpr qint64 kHour = 3'600'000;
constexpr qint64 kMinute = 60'000;

QString timesOf(const ReadRecord& record)
{
    return u"%1, %2, %3"_qs.arg(record.duration).arg(record.startTime).arg(record.endTime);
}

// All fields come from one moment, so that they agree with each other. `week` is the day of the
// week, from 1 for Monday to 7 for Sunday.
void setStart(ReadRecord& record, const QDateTime& time)
{
    record.startTime = time.toMSecsSinceEpoch();
    record.year = time.date().year();
    record.month = time.date().month();
    record.week = time.date().dayOfWeek();
    record.day = time.date().day();
    record.hour = time.time().hour();
}

ReadRecord newRecord(const BookFields& book, qint64 type, const QDateTime& now)
{
    ReadRecord record;
    record.userId = QStringLiteral("");
    record.bookUrl = book.bookUrl;
    record.bookName = book.name;
    record.origin = book.originName;
    record.type = type;
    setStart(record, now);
    record.endTime = record.countStart = record.startTime;
    return record;
}

}

Task<ReadRecord> BookOnRead::durationRecordStart(BookPtr book, qint64 type, bool force)
{
    const QString deviceId = co_await DeviceInfoExt::getDeviceId();
    const QString deviceName = co_await DeviceInfoExt::getDeviceName();
    const QDateTime now = QDateTime::currentDateTime();
    if (!force) {
        // The stored record keeps its start and duration; only countStart moves to now, so the
        // time since its last write isn't counted as reading.
        if (auto record = co_await Dbm::readRecord().getNow(book->bookUrl, deviceId, now, type)) {
            record->countStart = now.toMSecsSinceEpoch();
            co_return std::move(*record);
        }
    }
    ReadRecord record = newRecord(*book, type, now);
    record.deviceId = deviceId;
    record.deviceName = deviceName;
    // Another one may have begun in this very millisecond.
    co_await Dbm::readRecord().upsert(record);
    co_return record;
}

Task<ReadRecord> BookOnRead::durationRecordUpdate(BookPtr book, ReadRecord record, QDateTime time, bool forceRestart)
{
    if (record.pausedAt > 0)
        co_return record;
    // endTime is the time of the last write, so calls within a minute of it write nothing unless a
    // restart is forced.
    if (forceRestart || time.toMSecsSinceEpoch() - record.endTime > kMinute)
        record = co_await durationRecordEnd(record, time);
    if (!forceRestart && !record.isCross(time))
        co_return record;
    // Forced, or the store could give back the record of this hour that was just ended.
    co_return co_await durationRecordStart(book, record.type, true);
}

Task<ReadRecord> BookOnRead::durationRecordPause(ReadRecord record, QDateTime time)
{
    // A second pause would move pausedAt on, and the time between the two would later count as
    // reading.
    if (record.pausedAt > 0)
        co_return record;
    // This must come before pausedAt is set, because a paused record isn't counted any more.
    record = co_await durationRecordEnd(record, time);
    record.pausedAt = time.toMSecsSinceEpoch();
    co_return record;
}

Task<ReadRecord> BookOnRead::durationRecordResume(BookPtr book, ReadRecord record, QDateTime time)
{
    if (record.pausedAt <= 0)
        co_return record;
    // The pause has set countStart to its own beginning. Paused at 10:05, resumed at 10:20 and
    // ended at 10:30, the record gets 25 minutes less 15, which is 10.
    record.pausedTotal += time.toMSecsSinceEpoch() - record.pausedAt;
    record.pausedAt = 0;
    if (record.isCross(time))
        co_return co_await durationRecordStart(book, record.type, true);
    co_return record;
}

Task<ReadRecord> BookOnRead::durationRecordSkip(BookPtr book, ReadRecord record, QDateTime from, QDateTime to)
{
    if (record.pausedAt > 0)
        co_return record;
    record = co_await durationRecordPause(record, from);
    co_return co_await durationRecordResume(book, record, to);
}

Task<ReadRecord> BookOnRead::durationRecordEnd(ReadRecord record, QDateTime now)
{
    if (record.startTime <= 0 || record.countStart <= 0 || record.pausedAt > 0)
        co_return record;
    qInfo().noquote() << "更新记录前：" + timesOf(record);
    record.endTime = now.toMSecsSinceEpoch();
    // A clock that was set back takes nothing off.
    const qint64 counted = std::max<qint64>(record.endTime - record.countStart - record.pausedTotal, 0);
    // A record holds an hour at most: 55 minutes and 8 more give 60.
    record.duration = std::min(record.duration + counted, kHour);
    // The next end counts from here on. The old value is kept for the case below, where it becomes
    // the start of the record.
    const qint64 countedFrom = std::exchange(record.countStart, record.endTime);
    record.pausedTotal = 0;
    if (!co_await Dbm::readRecord().update(record)) {
        // The user has deleted it: only what was read since the last write is new.
        setStart(record, QDateTime::fromMSecsSinceEpoch(countedFrom));
        record.duration = std::min(counted, kHour);
        co_await Dbm::readRecord().upsert(record);
    }
    qInfo().noquote() << "更新记录后：" + timesOf(record);
    co_return record;
}

}
