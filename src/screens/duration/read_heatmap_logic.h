// On which days the user read, by months and by years.
#pragma once

#include "base/reload.h"
#include "ui/charts/heat_grid.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ReadHeatmapLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant levels READ levels NOTIFY loaded)
    Q_PROPERTY(reader::RecordModel* months READ months CONSTANT)
    Q_PROPERTY(reader::RecordModel* years READ years CONSTANT)
    // From January on.
    Q_PROPERTY(QStringList monthNames READ monthNames CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QVariant levels() const { return QVariant::fromValue(m_levels); }
    RecordModel* months() { return &m_months; }
    RecordModel* years() { return &m_years; }
    static QStringList monthNames();
    Reload* reload() { return &m_reload; }
    // The month's row; of a month beyond the records the nearest one.
    Q_INVOKABLE int rowOf(int year, int month) const;

signals:
    void loaded();
    // The page was opened for a date.
    void monthWanted(int row);

protected:
    void onReady() override { m_reload.now(); }

private:
    struct Span {
        // Its first day.
        QDate start;
        int days = 0;
        qint64 duration = 0;
    };
    static int yearOf(const Span& span) { return span.start.year(); }
    static int monthOf(const Span& span) { return span.start.month(); }
    static QString monthTitle(const Span& month);
    static QString yearTitle(const Span& year);
    static QString summaryOf(const Span& span);
    PageTask<> load();

    HeatLevels m_levels;
    RecordList<Span, &Span::start> m_months {{"year", yearOf}, {"month", monthOf}, {"title", monthTitle}, {"summary", summaryOf}};
    RecordList<Span, &Span::start> m_years {{"year", yearOf}, {"title", yearTitle}, {"summary", summaryOf}};
    Reload m_reload {this, &ReadHeatmapLogic::load, QStringLiteral("loading the reading days")};
};

}
