// One span of reading or listening in one book on one device, at most an hour long.
#pragma once

#include "base/json.h"

#include <QDateTime>

#include <memory>
#include <optional>

namespace reader {

class Book;

struct ReadRecord {
    QString userId;
    QString deviceId;
    QString bookUrl;
    // 0 reading, 1 listening.
    qint64 type = 0;
    QString deviceName;
    QString bookName;
    QString origin;
    // Times in milliseconds since 1970; `duration` counts the time without pauses.
    qint64 startTime = 0;
    qint64 endTime = 0;
    qint64 duration = 0;
    // The hour in which the span began, in local time. `week` is the weekday, 1 (Monday) to 7.
    qint64 year = 0;
    qint64 month = 0;
    qint64 week = 0;
    qint64 day = 0;
    qint64 hour = 0;

    // Not stored: from when on time is counted, when a running pause began (0: none), the time paused since the count
    // began, and the book for the statistics pages.
    qint64 countStart = 0;
    qint64 pausedAt = 0;
    qint64 pausedTotal = 0;
    std::shared_ptr<Book> book;

    Json toJson() const;
    QString toString() const { return toText(toJson()); }
    ReadRecord copyWith(std::optional<qint64> year = {}, std::optional<qint64> month = {}, std::optional<qint64> week = {},
        std::optional<qint64> day = {}) const;
    // Whether the time lies in a later hour than the record.
    bool isCross(const QDateTime& time) const;
};

}
