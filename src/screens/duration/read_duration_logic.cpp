/*
 * Gathers the reading time of one period and moves between periods. Each group has its own
 * ReadingPeriod in m_periods, and period() gives the one of the current group, so switching groups
 * doesn't lose the place in another. Whatever changes the group or the period then asks m_reload
 * for load(), which runs the queries and replaces m_state as a whole. Moving back needs a query of
 * its own, because the earliest reading time has to be known.
 */
#include "screens/duration/read_duration_logic.h"

#include "base/enum_names.h"
#include "base/events.h"
#include "base/screen.h"
#include "model/book.h"
#include "screens/duration/duration_texts.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"
#include "ui/navigation/navigator.h"

#include <cmath>

namespace reader {

namespace {

QString averageText(qint64 duration, int days)
{
    // No reading days count as one, which avoids a division by zero. Below an hour the fraction is
    // cut off: 6,300,000 ms on 2 days are 52.5 minutes and give 52.
    const double minutes = double(duration) / std::max(days, 1) / 60'000;
    // Halves go up: 75 minutes are 1.3 hours.
    const QString amount
        = minutes >= 60 ? QString::number(std::floor(minutes / 6 + 0.5) / 10, 'f', 1) : QString::number(qint64(minutes));
    const char* unit = minutes >= 60 ? "duration_unitFull_hour" : "duration_unitFull_minute";
    return Trans::tr("duration_tips", {{"m", amount}, {"u", Trans::tr(unit)}});
}

}

void ReadDurationLogic::onReady()
{
    // Every period starts out as all time. Its index has to become its group before the first
    // load, since period() looks it up by m_group.
    for (std::size_t group = 0; group < m_periods.size(); ++group)
        m_periods[group].group = ReadRecordGroup(group);
    m_reload.now();
    follow<ShelfEvent>([this](const ShelfEvent&) { m_reload.soon(); });
}

QString ReadDurationLogic::group() const { return enumName(m_group); }

void ReadDurationLogic::setGroup(const QString& name)
{
    m_group = enumFromName<ReadRecordGroup>(name).value_or(ReadRecordGroup::all);
    emit groupChanged();
    m_reload.now();
}

PageTask<> ReadDurationLogic::load()
{
    // Another one may be asked for meanwhile.
    const ReadingPeriod period = this->period();
    const auto start = period.start();
    const auto end = period.end();
    const qint64 total = co_await Dbm::readRecord().getTotalDuration(start, end);
    const QList<ReadRecord> records = co_await Dbm::readRecord().getRecords(period.group, start, end);
    const QList<ReadRecord> books = co_await Dbm::readRecord().getRecordsGroupByBook(start, end);

    // Filled locally and assigned after the last query, so the page never sees a mix of two
    // periods.
    ReadDurationState state;
    state.readDays = int(co_await Dbm::readRecord().getReadingDays(period.group, period.date));
    state.total = durationParts(total);
    for (const ReadRecord& record : books) {
        // The conditional gives the counter itself, not a copy, so the increment reaches the
        // state. Books off the shelf or in hidden groups are in neither count.
        if (record.book->shelf && !record.book->isInHiddenGroup)
            ++(record.book->isRead() ? state.finishedCount : state.readingCount);
    }
    state.timeRange = period.label();
    state.tips = averageText(total, state.readDays);
    state.chart = period.chart(records);
    m_state = state;
    emit stateChanged();
}

void ReadDurationLogic::nextRange()
{
    const ReadingPeriod next = period().next();
    // Only a period that begins in the future is refused. All time has no start; 0 stands in for
    // it and passes.
    if (next.start().value_or(0) > QDateTime::currentMSecsSinceEpoch())
        return Screen::shared().toast(Trans::tr("duration_noLater"));
    period() = next;
    m_reload.now();
}

void ReadDurationLogic::prevRange() { start(goBack(), QStringLiteral("looking for earlier reading time")); }

PageTask<> ReadDurationLogic::goBack()
{
    const ReadRecordGroup group = m_group;
    const qint64 earliest = co_await Dbm::readRecord().getStartTime();
    // The group may have changed during the query. period() would then be another group's place,
    // and the step would move the wrong one.
    if (group != m_group)
        co_return;
    const ReadingPeriod previous = period().previous();
    // The period that holds the earliest time can still be reached. If that is 10 March, going
    // back from April works, but February ends before it and is refused. All time has no end and
    // passes.
    if (previous.end().value_or(earliest) < earliest) {
        Screen::shared().toast(Trans::tr("duration_noEarlier"));
        co_return;
    }
    period() = previous;
    m_reload.now();
}

void ReadDurationLogic::toHeatmap() const
{
    // A year or all time names no single month, so the heatmap is then opened without a date.
    const bool hasDate = m_group == ReadRecordGroup::week || m_group == ReadRecordGroup::month;
    const QDate date = m_periods[std::size_t(m_group)].date;
    Navigator::shared().open(QStringLiteral("/mine/readHeatmap"), hasDate ? QVariant(date) : QVariant());
}

}
