/*
 * Switches the icon first and stores the choice only once that has succeeded, so a refusal leaves
 * the preference and the property as they were.
 */
#include "screens/settings/app_icon_logic.h"

#include "base/screen.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "ui/window/app_icon.h"

namespace reader {

const QStringList& AppIconLogic::names() { return appIconNames(); }

void AppIconLogic::onInit() { m_iconName = PrefsSystem::iconName(); }

void AppIconLogic::setIconName(const QString& name)
{
    // With "X" in use, choosing "X" again asks for "AppIcon.AppIcon".
    const QString wanted = name == m_iconName ? QStringLiteral("AppIcon") : name;
    if (!switchAppIcon("AppIcon." + wanted, wanted))
        return Screen::shared().toast(Trans::tr("common_unsupported"), ToastKind::error);
    PrefsSystem::iconName.set(wanted);
    m_iconName = wanted;
    emit iconNameChanged();
}

}
