// A week, a month or a year for which the reading time is shown, or all time.
#pragma once

#include "model/read_record.h"
#include "model/read_record_group.h"
#include "ui/charts/bar_chart_data.h"

namespace reader {

struct ReadingPeriod {
    ReadRecordGroup group = ReadRecordGroup::all;
    // A day in it.
    QDate date = QDate::currentDate();

    // In milliseconds since 1970, both within it; none for all time.
    std::optional<qint64> start() const;
    std::optional<qint64> end() const;
    // The same day of the month, or the last one of a shorter month.
    ReadingPeriod previous() const { return moved(-1); }
    ReadingPeriod next() const { return moved(1); }
    // Empty for all time.
    QString label() const;
    // The records are summed up as ReadRecordDbm::getRecords() does it for the group.
    BarChartData chart(const QList<ReadRecord>& records) const;

private:
    ReadingPeriod moved(int steps) const;
};

}
