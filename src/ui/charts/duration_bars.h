// The rows of a DurationBarChart: months, and the days of those that are open.
#pragma once

#include "ui/lists/record_list.h"

#include <qqmlregistration.h>
#include <QDate>
#include <QVariant>

namespace reader {

// What was read on a day, in milliseconds.
struct DateDuration {
    QDate date;
    qint64 duration = 0;
};

class DurationBars : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant days READ days WRITE setDays NOTIFY daysChanged)
    Q_PROPERTY(reader::RecordModel* rows READ rows CONSTANT)

public:
    // QList<DateDuration>. New ones close every month.
    QVariant days() const { return QVariant::fromValue(m_days); }
    void setDays(const QVariant& days);
    RecordModel* rows() { return &m_rows; }
    // Opens the month, or closes it.
    Q_INVOKABLE void toggle(const QString& month);

signals:
    void daysChanged();

private:
    struct Bar {
        // A month, or a day.
        QString key;
        QString title;
        QString duration;
        // Of the row's width.
        double fraction = 0;
        bool isMonth = false;
        bool isOpen = false;
    };
    void show();

    QList<DateDuration> m_days;
    QSet<QString> m_open;
    RecordList<Bar, &Bar::key> m_rows {{"key", &Bar::key}, {"title", &Bar::title}, {"duration", &Bar::duration},
        {"fraction", &Bar::fraction}, {"isMonth", &Bar::isMonth}, {"isOpen", &Bar::isOpen}};
};

}
