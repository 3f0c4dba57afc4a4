/*
 * Opens the boxes of preferences on first use and, at start-up, moves some keys out of the box in
 * the data root into boxes in the support folder. Each group of keys has a mark file there. Once
 * the mark exists, the keys are still removed from the data root, but their values are no longer
 * taken over.
 */
#include "settings/prefs.h"

#include "base/save_file.h"
#include "settings/folder.h"

#include <QFileInfo>

namespace reader {

namespace {

// Only once: what comes later came with a backup or from a net disk, and may be somebody else's.
Task<> moveOut(QStringList keys, Box& target, QString markName)
{
    Box& box = Prefs::box();
    const QString mark = FsEntities::supportPath() + '/' + markName;
    const bool isOwn = !QFileInfo::exists(mark);
    bool isMoved = true;
    for (const QString& key : keys) {
        const Json* found = box.find(key);
        if (!found)
            continue;
        // Copied, as the pointer need not outlast the wait for the write.
        const Json old = *found;
        const Json* current = target.find(key);
        const Json empty = "";
        // A value already in the target wins, unless it is an empty text. An old value that is
        // null or empty is just removed.
        if (isOwn && (!current || *current == empty) && !old.is_null() && old != empty) {
            try {
                co_await target.write(key, old);
            } catch (...) {
                // Without room for the new place the old one stays; the next start tries again.
                isMoved = false;
                continue;
            }
        }
        box.remove(key);
    }
    // One failed key withholds the mark, so the next start goes through the whole list again; keys
    // already removed are skipped then.
    if (isOwn && isMoved)
        guarded("noting what was moved", [&] { saveFile(mark, {}); });
}

}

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

Box& Prefs::trustedBox()
{
    static Box& box = Box::open(QStringLiteral("trusted"), FsEntities::supportPath());
    return box;
}

Task<> Prefs::setup()
{
    co_await moveOut({"accessToken", "idToken", "refreshToken", "casdoorUser"}, accountBox(), QStringLiteral("login-moved"));
    co_await moveOut({"makerHost", "advertPage", "encyclopedia", "advertAppId", "advertColdSplash", "advertHotSplash",
                         "advertBannerMine", "advertMall"},
        trustedBox(), QStringLiteral("addresses-moved"));
    co_await moveOut({"lastBackup"}, trustedBox(), QStringLiteral("backup-time-moved"));
}

}
