// Keeps the computer awake while a book is heard. The screen may go dark.
#pragma once

#include <QDBusObjectPath>
#include <QObject>

namespace reader {

class SuspendInhibitor : public QObject {
    Q_OBJECT

public:
    void setActive(bool isActive);

private:
    void ask();
    void release();

    bool m_isActive = false;
    bool m_isAsking = false;
    // The desktop's name for the request; empty when there is none.
    QString m_request;
};

}
