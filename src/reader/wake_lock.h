// Keeps the screen from going dark while somebody reads, where the desktop lets programs ask for it.
#pragma once

#include <QtGlobal>

namespace reader {

class WakeLock {
public:
    WakeLock() = default;
    ~WakeLock() { set(false); }
    Q_DISABLE_COPY_MOVE(WakeLock)

    void set(bool awake);

private:
    bool m_isSet = false;
    uint m_cookie = 0;
};

}
