// A hot key by the desktop's portal for global shortcuts, which Wayland desktops offer instead of letting programs grab
// keys. The desktop may ask the user, who may choose another key.
#pragma once

#include "settings/hot_key.h"

#include <QDBusObjectPath>
#include <QObject>
#include <QVariantMap>

namespace reader {

class PortalHotKey : public QObject {
    Q_OBJECT

public:
    PortalHotKey();

    // In place of the one before.
    void set(const HotKey& hotKey);
    void release();
    // Whether the desktop has taken it.
    bool isBound() const { return m_isBound; }

signals:
    void pressed();
    // The desktop has no such portal, or refuses.
    void refused();

private slots:
    void activated(const QDBusObjectPath& session, const QString& shortcut, qulonglong time, const QVariantMap& options);

private:
    void call(const QString& method, QVariantList arguments, std::function<void(const QVariantMap&)> done);
    void bind(const HotKey& hotKey);

    QString m_session;
    bool m_isBound = false;
    // Answers to an earlier key come too late.
    int m_round = 0;
};

// Waits for the answer to one request.
class PortalRequest : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;
    std::function<void(bool, const QVariantMap&)> done;

public slots:
    void response(uint code, const QVariantMap& results);
};

}
