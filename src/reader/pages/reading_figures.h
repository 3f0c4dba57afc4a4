// How long and on which days a book was read, as its back cover tells: ReadingFigures { id: figures; bookName: … }
#pragma once

#include "base/reload.h"
#include "model/read_record.h"

#include <qqmlregistration.h>

namespace reader {

class ReadingFigures : public QObject {
    Q_OBJECT
    QML_ELEMENT
    // A new name gathers the figures.
    Q_PROPERTY(QString bookName MEMBER m_bookName WRITE setBookName NOTIFY changed)
    Q_PROPERTY(int days READ days NOTIFY changed)
    // In whole minutes.
    Q_PROPERTY(int total READ total NOTIFY changed)
    Q_PROPERTY(int longest READ longest NOTIFY changed)
    // When it was begun, when it was read last, and when the longest.
    Q_PROPERTY(QString startTip READ startTip NOTIFY changed)
    Q_PROPERTY(QString lastTip READ lastTip NOTIFY changed)
    Q_PROPERTY(QString longestDate READ longestDate NOTIFY changed)

public:
    using QObject::QObject;

    void setBookName(const QString& name);
    // One for each day.
    void setRecords(const QList<ReadRecord>& records);

    int days() const { return int(m_records.size()); }
    int total() const;
    int longest() const;
    QString startTip() const;
    QString lastTip() const;
    QString longestDate() const;

signals:
    void changed();

private:
    PageTask<> load();
    const ReadRecord* longestDay() const;

    QString m_bookName;
    Reload m_reload {this, &ReadingFigures::load, QStringLiteral("gathering reading times")};
    QList<ReadRecord> m_records;
};

}
