// One hot key that works wherever the focus is, by X11 or by the desktop's portal. Where neither grants it, as when another
// program holds the key, it works only while the program has the focus.
#pragma once

#include "ui/window/portal_hot_key.h"

#include <QAbstractNativeEventFilter>
#include <QObject>

#include <array>
#include <memory>

namespace reader {

class GlobalHotKey : public QObject, public QAbstractNativeEventFilter {
    Q_OBJECT

public:
    // Codes of keys in the keyboard's first layout, in its second, and in any other.
    using Keys = std::array<quint8, 3>;

    GlobalHotKey();
    ~GlobalHotKey() override;

    // Puts the hot key in place of the one before, and in force again. Keys that are needed for writing count as none.
    void set(const HotKey& hotKey);
    // Not in force until it is set again.
    void pause();
    // Whether it reaches the program without the focus.
    bool isGlobal() const { return m_keyCode != 0 || (m_portal && m_portal->isBound()); }

    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

signals:
    void pressed();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool grab();
    bool grabKey();
    // The code in the layout in use; 0 when there is none.
    quint8 keyInUse() const;
    void release();
    static void report();

    HotKey m_hotKey;
    bool m_paused = false;
    Keys m_keys {};
    // Of the grabbed key; 0 when there is none.
    quint8 m_keyCode = 0;
    quint8 m_keyboardEvents = 0;
    // A key that is held down counts once.
    bool m_held = false;
    quint32 m_releaseTime = 0;
    bool m_capsLockHeld = false;
    // Where there is no X11.
    std::unique_ptr<PortalHotKey> m_portal;
};

}
