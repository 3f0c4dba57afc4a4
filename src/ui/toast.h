// A short message at the window's foot that goes by itself: `Toast::show(text)`, in QML `Toast.show(text)`.
#pragma once

#include <QObject>
#include <QTimer>

namespace reader {

class Toast : public QObject {
    Q_OBJECT
    // Stays while the message fades.
    Q_PROPERTY(QString message READ message NOTIFY changed)
    Q_PROPERTY(bool shown READ isShown NOTIFY changed)

public:
    static Toast& shared();
    // Takes the place of the message before it. An empty text shows nothing.
    Q_INVOKABLE static void show(const QString& message);

    const QString& message() const { return m_message; }
    bool isShown() const { return m_timer.isActive(); }

signals:
    void changed();

private:
    Toast();

    QString m_message;
    QTimer m_timer;
};

}
