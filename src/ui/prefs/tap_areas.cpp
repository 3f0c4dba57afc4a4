/*
 * Lists the stored names of the tap zones and sets the action of one, keeping the menu within
 * reach. A choice is taken as it is if it is the menu or another zone opens the menu; otherwise
 * the zone is set to the menu and a toast says why.
 */
#include "ui/prefs/tap_areas.h"

#include "base/screen.h"
#include "settings/prefs_read_action.h"
#include "settings/trans.h"

namespace reader {

QStringList TapAreas::zones()
{
    QStringList keys;
    for (const auto* pref : PrefsReadActioin::zones)
        keys.append(pref->key());
    return keys;
}

void TapAreas::choose(const QString& zone, const QString& action)
{
    // The zone has to be one of the names that zones() gives.
    const auto chosen = std::ranges::find(PrefsReadActioin::zones, zone, &AnyPref::key);
    // The chosen zone itself doesn't count, since its action is about to be replaced: if it alone
    // opens the menu, choosing another action for it is refused.
    const auto opensMenu = [&](const auto* pref) { return pref != *chosen && (*pref)() == TapAreaAction::menu; };
    if (action == u"menu" || std::ranges::any_of(PrefsReadActioin::zones, opensMenu)) {
        (*chosen)->setValue(action);
        return;
    }
    Screen::shared().toast(Trans::tr("pref_tapArea_mustMenu"), ToastKind::error);
    (*chosen)->set(TapAreaAction::menu);
}

}
