// How much the user has read in a week, a month, a year or at all.
#pragma once

#include "base/reload.h"
#include "screens/duration/reading_period.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// What was read in the period that was asked for last.
class ReadDurationState {
    Q_GADGET
    QML_ANONYMOUS
    // {number, unit} each.
    Q_PROPERTY(QVariantList total MEMBER total)
    Q_PROPERTY(int readingCount MEMBER readingCount)
    Q_PROPERTY(int finishedCount MEMBER finishedCount)
    Q_PROPERTY(int readDays MEMBER readDays)
    Q_PROPERTY(QString timeRange MEMBER timeRange)
    Q_PROPERTY(QString tips MEMBER tips)
    Q_PROPERTY(reader::BarChartData chart MEMBER chart)

public:
    QVariantList total;
    int readingCount = 0;
    int finishedCount = 0;
    int readDays = 0;
    QString timeRange;
    QString tips;
    BarChartData chart;
};

class ReadDurationLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The name of a ReadRecordGroup.
    Q_PROPERTY(QString group READ group WRITE setGroup NOTIFY groupChanged)
    Q_PROPERTY(reader::ReadDurationState state READ state NOTIFY stateChanged)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QString group() const;
    // Each kind of period keeps its place.
    void setGroup(const QString& name);
    const ReadDurationState& state() const { return m_state; }
    Reload* reload() { return &m_reload; }

    Q_INVOKABLE void nextRange();
    Q_INVOKABLE void prevRange();
    Q_INVOKABLE void toHeatmap() const;

signals:
    void groupChanged();
    void stateChanged();

protected:
    void onReady() override;

private:
    ReadingPeriod& period() { return m_periods[std::size_t(m_group)]; }
    PageTask<> load();
    PageTask<> goBack();

    ReadRecordGroup m_group = ReadRecordGroup::all;
    // By their groups.
    std::array<ReadingPeriod, 5> m_periods;
    ReadDurationState m_state;
    Reload m_reload {this, &ReadDurationLogic::load, QStringLiteral("loading the reading time")};
};

}
