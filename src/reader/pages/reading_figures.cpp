/*
 * Turns the reading records of one book into minutes and dates to show. A new book name asks for a
 * reload, load() waits for the records, and setRecords() stores them and emits changed(). The
 * figures are worked out from the stored records at each call; without records they are 0 or a
 * dash text.
 */
#include "reader/pages/reading_figures.h"

#include "settings/date_time_ext.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"

namespace reader {

namespace {

const QString kNone = QStringLiteral("--");

int minutes(qint64 milliseconds) { return int(milliseconds / 1000 / 60); }

// This year's dates need no year.
QString monthOf(const ReadRecord& record, const char* otherYear)
{
    const QDateTime time = QDateTime::fromMSecsSinceEpoch(record.startTime);
    return DateTimeExt::format(time, time.date().year() == QDate::currentDate().year() ? "MMM" : otherYear);
}

}

void ReadingFigures::setBookName(const QString& name)
{
    if (name == m_bookName)
        return;
    m_bookName = name;
    m_reload.now();
}

PageTask<> ReadingFigures::load() { setRecords(co_await Dbm::readRecord().getRecordsByBookName(m_bookName)); }

void ReadingFigures::setRecords(const QList<ReadRecord>& records)
{
    m_records = records;
    emit changed();
}

int ReadingFigures::total() const
{
    // Summed in milliseconds before rounding down: two records of 90 seconds make 3 minutes, not
    // 2.
    qint64 sum = 0;
    for (const ReadRecord& record : m_records)
        sum += record.duration;
    return minutes(sum);
}

const ReadRecord* ReadingFigures::longestDay() const
{
    // Of equally long records the first wins. The pointer leads into m_records and holds only
    // until setRecords() replaces them.
    const auto longest = std::ranges::max_element(m_records, {}, &ReadRecord::duration);
    return longest == m_records.end() ? nullptr : &*longest;
}

int ReadingFigures::longest() const { return longestDay() ? minutes(longestDay()->duration) : 0; }

QString ReadingFigures::longestDate() const
{
    const ReadRecord* day = longestDay();
    return day ? DateTimeExt::format(QDate(int(day->year), int(day->month), int(day->day)).startOfDay(), "yMMMd") : kNone;
}

QString ReadingFigures::startTip() const
{
    // Takes the first record for the earliest, as lastTip() takes the last for the latest. Nothing
    // here sorts them, so the order in which they arrive counts.
    return m_records.isEmpty() ? kNone : monthOf(m_records.first(), "yMMM") + Trans::tr("duration_readStart");
}

QString ReadingFigures::lastTip() const
{
    return m_records.isEmpty() ? kNone : Trans::tr("duration_readStart") + u" ▪ "_qs + monthOf(m_records.last(), "y");
}

}
