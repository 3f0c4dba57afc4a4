// Whether the desktop is set to a dark look: by its settings portal, or by the palette that it gives to programs.
#pragma once

#include <QObject>

#include <optional>

class QDBusVariant;

namespace reader {

class SystemAppearance : public QObject {
    Q_OBJECT

public:
    static SystemAppearance& shared();

    bool isDark() const;

signals:
    void changed();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void portalChanged(const QString& group, const QString& key, const QDBusVariant& value);

private:
    SystemAppearance();
    void askPortal();
    void setPortal(const QVariant& value);

    // None while the portal hasn't answered or leaves it open.
    std::optional<bool> m_portal;
    // By the palette, which the program changes too.
    bool m_wasDark = isDark();
};

}
