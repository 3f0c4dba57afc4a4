// Reading time as it is kept, for tests, pictures and benchmarks.
#pragma once

#include "store/dbm.h"
#include "store/read_record_dbm.h"

namespace reader {

// The time is local: "2024-03-05 10:10".
inline ReadRecord readAt(const QString& bookUrl, const QString& time, qint64 minutes, const QString& name = QStringLiteral("书"))
{
    const auto start = QDateTime::fromString(time, QStringLiteral("yyyy-MM-dd HH:mm"));
    ReadRecord record;
    record.deviceId = QStringLiteral("机");
    record.bookUrl = bookUrl;
    record.bookName = name;
    record.startTime = start.toMSecsSinceEpoch();
    record.duration = minutes * 60'000;
    record.endTime = record.startTime + record.duration;
    record.year = start.date().year();
    record.month = start.date().month();
    // The day of the week, not the number of the week: 1 is Monday, so 2024-03-05, a Tuesday,
    // gives 2.
    record.week = start.date().dayOfWeek();
    record.day = start.date().day();
    record.hour = start.time().hour();
    return record;
}

// Up to today, with pauses of all lengths, in the books given.
inline Task<> fillReadRecords(int days, QList<std::pair<QString, QString>> books)
{
    QList<ReadRecord> records;
    for (int ago = 0; ago < days; ++ago) {
        // Leaves out days 3, 10, 17 and so on, and runs of nine such as 41 to 49.
        if (ago % 7 == 3 || ago % 50 > 40)
            continue;
        const QString day = QDate::currentDate().addDays(-ago).toString(Qt::ISODate);
        // Twenty days for one book, then the next: with three books, day 60 is back at the first.
        // An empty list would divide by zero.
        const auto& [url, name] = books[ago / 20 % books.size()];
        // Day 2 gives 4, so five records from 08:00 to 12:00. They last 5 to 59 minutes and so
        // never overlap.
        for (int hour = 0; hour <= ago * ago % 9; ++hour)
            records.append(readAt(
                url, day + QStringLiteral(" %1:00").arg(hour + 8, 2, 10, QChar(u'0')), 5 + (ago * 7 + hour * 13) % 55, name));
    }
    co_await Dbm::readRecord().upsertAll(records);
}

}
