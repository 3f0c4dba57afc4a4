// A short message at the window's foot that goes by itself: `Toast::show(text)`, in QML `Toast.show(text)`.
#pragma once

#include "ui/shared_object.h"

#include <qqmlregistration.h>
#include <QList>
#include <QObject>
#include <QTimer>

class QQuickItem;

namespace reader {

class Toast : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_MOC_INCLUDE(<QQuickItem>)
    // The message stays while it fades.
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(bool shown READ isShown NOTIFY changed)
    // 0 a piece of information, 1 a success, 2 an error.
    Q_PROPERTY(int kind READ kind NOTIFY changed)
    // Where the bars at the window's foot begin: messages and the floating player stay above it.
    Q_PROPERTY(double floor READ floor NOTIFY floorChanged)

public:
    static Toast& shared();
    static Toast* create(QQmlEngine*, QJSEngine*) { return sharedObject(shared()); }
    // Takes the place of the message before it. An empty text shows nothing. Without a time (in milliseconds) it stays as
    // long as reading it takes.
    Q_INVOKABLE static void show(const QString& message, int kind = 0, int time = 0);

    // For a view at a page's foot that people use while messages come: as long as it is seen, none lies over it.
    Q_INVOKABLE void keepClearOf(QQuickItem* bar);

    const QString& message() const { return m_message; }
    int kind() const { return m_kind; }
    bool isShown() const { return m_timer.isActive(); }
    double floor() const;

signals:
    void changed();
    void floorChanged();

private:
    Toast();

    QString m_message;
    int m_kind = 0;
    QTimer m_timer;
    QList<const QQuickItem*> m_bars;
};

}
