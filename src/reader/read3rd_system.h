// The reading screen and the computer: how it starts and ends, the clock, the battery and the time spent reading.
#pragma once

#include "base/executors.h"
#include "base/subscription.h"
#include "model/book.h"
#include "model/read_record.h"
#include "reader/reader_part.h"

#include <QElapsedTimer>
#include <QTimer>
#include <qqmlregistration.h>

#include <vector>

namespace reader {

class Read3rdSystem : public ReaderPart {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    // "HH:mm".
    Q_PROPERTY(QString timeText READ timeText NOTIFY statusChanged)
    // 0 to 1.
    Q_PROPERTY(qreal batteryLevel READ batteryLevel NOTIFY statusChanged)
    Q_PROPERTY(bool hasBattery READ hasBattery NOTIFY statusChanged)

public:
    explicit Read3rdSystem(Reader3rdLogic& reader);

    void begin();
    void deinit();
    // The same visit, with another book.
    void goOnFrom(const Read3rdSystem& former) { m_openedAt = former.m_openedAt; }

    const QString& timeText() const { return m_timeText; }
    qreal batteryLevel() const { return m_batteryLevel.value_or(1); }
    bool hasBattery() const { return m_batteryLevel.has_value(); }

    // Leaves the reader; a book that isn't on the shelf after a while of reading is offered a place there.
    Q_INVOKABLE void back();

    void updateStatus(bool force = false);

    // The time that is spent with the book.
    void startRecord();
    void pauseRecord();
    void resumeRecord();

signals:
    void statusChanged();

private:
    // One change after another: each goes on with the record that the one before gave.
    using RecordChange = std::function<Task<ReadRecord>(BookPtr, ReadRecord)>;
    void changeRecord(RecordChange change);
    PageTask<> offerShelf();
    void onPref(const QString& key);
    void tick();
    // True when the computer has slept since the last look. That time isn't spent with the book.
    bool skipSleep();

    QTimer m_tick;
    // It stands still while the computer sleeps.
    QElapsedTimer m_sinceLook;
    QDateTime m_lastLook = QDateTime::currentDateTime();
    int m_lastMinute = -1;
    QString m_timeText;
    std::optional<double> m_batteryLevel;
    std::shared_ptr<ReadRecord> m_record = std::make_shared<ReadRecord>();
    SerialExecutor m_recordChanges;
    QDateTime m_openedAt = QDateTime::currentDateTime();
    std::vector<Subscription> m_subscriptions;
};

}
