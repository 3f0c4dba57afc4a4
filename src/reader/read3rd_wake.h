// Keeps the screen awake while somebody reads: always, for a while after the reader was last used, or not at all.
#pragma once

#include "reader/wake_lock.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QPointer>

namespace reader {

class Read3rdWake : public QObject {
    Q_OBJECT
    QML_ELEMENT
    // What is left; 0: as the system has it, negative: always.
    Q_PROPERTY(int seconds READ seconds NOTIFY changed)
    // "14:59", or a word.
    Q_PROPERTY(QString brief READ brief NOTIFY changed)
    Q_PROPERTY(QString detail READ detail NOTIFY changed)

public:
    // Takes the time that the preference names.
    void begin();
    // Goes on with the time that was left on the page before.
    void goOnFrom(const Read3rdWake& former) { set(former.m_seconds); }
    // Takes the lock if it is wanted now, or lets it go.
    void lock();
    void release() { m_lock.set(false); }
    // Called every second.
    void tick();
    // The reader is used by the keys, the mouse and the fingers that the window gets.
    void follow(QObject* window);

    int seconds() const { return int(m_seconds); }
    QString brief() const;
    QString detail() const;
    // 0 and -1 as above.
    Q_INVOKABLE void changeMinutes(double minutes);
    Q_INVOKABLE static QString option(int minutes);

signals:
    void changed();

protected:
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    void set(qint64 seconds);

    WakeLock m_lock;
    qint64 m_seconds = 0;
    QPointer<QObject> m_window;
};

}
