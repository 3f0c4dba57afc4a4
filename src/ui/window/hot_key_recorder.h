// Takes the next key combination while it has the focus, and tells the key caps of the one it holds.
#pragma once

#include "settings/hot_key.h"

#include <qqmlregistration.h>
#include <QQuickItem>

namespace reader {

class HotKeyRecorder : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant hotKey READ hotKey WRITE setHotKey NOTIFY changed)
    // What stands on the keys; empty without a hot key.
    Q_PROPERTY(QStringList caps READ caps NOTIFY changed)

public:
    explicit HotKeyRecorder(QQuickItem* parent = nullptr) : QQuickItem(parent) { setActiveFocusOnTab(true); }

    QVariant hotKey() const { return m_hotKey ? QVariant::fromValue(*m_hotKey) : QVariant(); }
    void setHotKey(const QVariant& hotKey);
    QStringList caps() const;

signals:
    void changed();
    void recorded(const QVariant& hotKey);
    // The keys are needed for writing.
    void refused();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    // A press beside it ends the recording.
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    std::optional<HotKey> m_hotKey;
    bool m_capsLockHeld = false;
};

}
