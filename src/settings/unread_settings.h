// Files of settings that couldn't be read, so that the defaults count.
#pragma once

#include <QList>
#include <QString>

namespace reader {

struct UnreadSettings {
    // The key of what the user has to know.
    QString text;
    QString path;
};

// What to tell the user once there is a window.
QList<UnreadSettings>& unreadSettings();

}
