/*
 * Offers the colour presets by their index in ColorPairTuple::values() and resets the reader's
 * themes once the user has agreed. The preset in use is not kept here but looked up in the
 * preferences at each read, so a watch on the colours is what tells the page to read it again.
 */
#include "screens/settings/read_setting_logic.h"

#include "base/screen.h"
#include "books/file_care.h"
#include "settings/prefs_read_theme.h"
#include "settings/trans.h"

#include <QColor>

namespace reader {

namespace {

QColor toQColor(const Color& color) { return QColor::fromRgba(color.toArgb()); }

Task<> resetThemes()
{
    if (!co_await Screen::shared().confirm(Trans::tr("pref_read_2nd_reset"), Trans::tr("pref_read_2nd_resetAsk")))
        co_return;
    auto busy = Screen::shared().busy();
    QString failure;
    // Both steps share one try: if removing the themes throws, the cache is not cleared and the
    // reason is shown in place of the success.
    try {
        co_await removeReaderTheme();
        co_await clearCache();
    } catch (...) {
        failure = Screen::shared().reasonOf(std::current_exception());
    }
    busy.reset();
    if (failure.isEmpty())
        Screen::shared().toast(Trans::tr("pref_read_2nd_resetToast"), ToastKind::success);
    else
        Screen::shared().toast(failure, ToastKind::error);
}

}

void ReadSettingLogic::onReady()
{
    const QList<const Pref<Color>*> colors {&PrefsReadTheme::lightForegroundColor, &PrefsReadTheme::lightBackgroundColor,
        &PrefsReadTheme::darkForegroundColor, &PrefsReadTheme::darkBackgroundColor};
    // A change to one of the four can make the colours match another preset or none.
    for (const Pref<Color>* color : colors)
        keep(color->onChange([this] { emit presetChanged(); }));
}

QVariantList ReadSettingLogic::presets()
{
    QVariantList presets;
    // The sample shows the light colours only, but setPreset stores the whole tuple.
    for (const ColorPairTuple& tuple : ColorPairTuple::values())
        presets.append(
            QVariantMap {{"foreground", toQColor(tuple.light.foreground)}, {"background", toQColor(tuple.light.background)}});
    return presets;
}

int ReadSettingLogic::preset() { return int(ColorPairTuple::values().indexOf(PrefsReadTheme::readColorTuple())); }

void ReadSettingLogic::setPreset(int preset) { PrefsReadTheme::readColorTuple.set(ColorPairTuple::values().at(preset)); }

QVariant ReadSettingLogic::backdrops() { return QVariant::fromValue(BackDropType::read); }

void ReadSettingLogic::resetReader3nd() { start(resetThemes(), QStringLiteral("resetting the reader's themes")); }

}
