// Keeps the screen from going dark while somebody reads, where the desktop lets programs ask for it.
#pragma once

#include <QDBusPendingReply>

namespace reader {

class WakeLock {
public:
    WakeLock() = default;
    ~WakeLock() { set(false); }
    Q_DISABLE_COPY_MOVE(WakeLock)

    void set(bool awake);

private:
    bool m_isSet = false;
    // The desktop's name for the request, once it has answered.
    QDBusPendingReply<uint> m_cookie;
};

}
