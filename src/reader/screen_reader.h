// Whether a screen reader speaks to the user. In QML: `ScreenReader.active`.
#pragma once

#include "ui/shared_object.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QVariantMap>

namespace reader {

class ScreenReader : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool active READ isActive NOTIFY changed)

public:
    // The first use asks the desktop whether a screen reader runs; until that answers there is none.
    static ScreenReader& shared();
    static ScreenReader* create(QQmlEngine*, QJSEngine*) { return sharedObject(shared()); }
    bool isActive() const { return m_active; }

signals:
    void changed();

private slots:
    void onProperties(const QString& interface, const QVariantMap& values);

private:
    ScreenReader();
    void setActive(bool active);

    bool m_active = false;
};

}
