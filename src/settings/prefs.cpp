#include "settings/prefs.h"

#include "base/save_file.h"
#include "settings/folder.h"

#include <QFileInfo>

namespace reader {

Box& Prefs::box()
{
    static Box& box = Box::open(QStringLiteral("PrefsBox"), FsEntities::rootPath());
    return box;
}

Box& Prefs::accountBox()
{
    static Box& box = Box::open(QStringLiteral("casdoor_auth"), FsEntities::supportPath());
    return box;
}

Task<> Prefs::setup()
{
    Box& account = accountBox();
    // Only once: what comes later came with a backup or from a net disk, and may be somebody else's.
    const QString mark = FsEntities::supportPath() + QStringLiteral("/login-moved");
    const bool isOwn = !QFileInfo::exists(mark);
    bool isMoved = true;
    for (const char* name : {"accessToken", "idToken", "refreshToken", "casdoorUser"}) {
        const QString key = QString::fromLatin1(name);
        const Json* found = box().find(key);
        if (!found)
            continue;
        const Json old = *found;
        const Json* current = account.find(key);
        const Json empty = "";
        if (isOwn && (!current || *current == empty) && !old.is_null() && old != empty) {
            try {
                co_await account.write(key, old);
            } catch (...) {
                // Without room for the new place the old one stays; the next start tries again.
                isMoved = false;
                continue;
            }
        }
        box().remove(key);
    }
    if (isOwn && isMoved)
        guarded("noting that the login was moved", [&] { saveFile(mark, {}); });
}

}
