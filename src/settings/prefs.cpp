#include "settings/prefs.h"

#include "settings/folder.h"

#include <QDebug>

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
    for (const char* name : {"accessToken", "idToken", "refreshToken", "casdoorUser"}) {
        const QString key = QString::fromLatin1(name);
        const Json* found = box().find(key);
        if (!found)
            continue;
        const Json old = *found;
        const Json* current = account.find(key);
        const Json empty = "";
        if ((!current || *current == empty) && !old.is_null() && old != empty) {
            try {
                co_await account.write(key, old);
            } catch (...) {
                // Without room for the new place the old one stays; the next start tries again.
                continue;
            }
        }
        box().remove(key);
    }
}

}
