// Whether a screen reader speaks to the user. In QML: `ScreenReader.active`.
#pragma once

#include <QObject>
#include <QVariantMap>

namespace reader {

class ScreenReader : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool active READ isActive NOTIFY changed)

public:
    // It asks the desktop at the first use; until that answers there is none.
    static ScreenReader& shared();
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
