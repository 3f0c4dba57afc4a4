/*
 * Ties preferences to the functions that the user interface supplies. Each subscription reads the
 * current preferences when it fires, so that an effect works with the latest values. Slow work,
 * which is loading a font, runs as a task; the other effects are called directly.
 */
#include "settings/system_effects.h"

#include "base/events.h"

#include <QDebug>

namespace reader {

namespace {

using Effects = std::shared_ptr<const SystemEffects>;

// Lets callers pass on functions that may have been left out.
template <typename F, typename... A> void call(const F& function, A&&... arguments)
{
    if (function)
        function(std::forward<A>(arguments)...);
}

Qt::ScreenOrientations orientations()
{
    const Qt::ScreenOrientations upright = Qt::PortraitOrientation | Qt::InvertedPortraitOrientation;
    return PrefsSystem::autoRotate() ? upright | Qt::LandscapeOrientation | Qt::InvertedLandscapeOrientation : upright;
}

// Without its font a theme takes the platform's.
Task<> loadFont(Effects effects)
{
    const QString name = PrefsSystem::globalFontName();
    // Presets have no file to load.
    if (ReadFont::isPreset(name) || !effects->loadFont)
        co_return;
    try {
        co_await effects->loadFont(name);
    } catch (...) {
        qDebug().noquote() << "-->" << name << "can't be loaded:" << currentErrorText();
    }
}

// The font comes first, since the new themes may name its family. loadFont catches its own errors,
// so the themes are replaced even without it.
Task<> updateTheme(Effects effects)
{
    co_await loadFont(effects);
    call(effects->replaceThemes);
}

void changeBrightness(const SystemEffects& effects)
{
    const bool own = !PrefsSystem::useSystemBrightness();
    guarded("changing the brightness",
        [&] { call(effects.setBrightness, own ? std::optional(PrefsSystem::brightness()) : std::nullopt); });
}

}

void PrefsSystem::listenSystem(SystemEffects given)
{
    // Shared, because subscriptions and running tasks use the functions after this call has
    // returned.
    const auto effects = std::make_shared<const SystemEffects>(std::move(given));

    static std::vector<Subscription> subscriptions;
    // A repeated call replaces the earlier subscriptions instead of adding to them.
    subscriptions.clear();
    const auto follow = [&](const auto& preference, std::function<void()> effect) {
        subscriptions.push_back(preference.onChange(std::move(effect)));
    };
    const auto dim = [=] { changeBrightness(*effects); };
    follow(brightness, dim);
    follow(useSystemBrightness, dim);
    // Subscriptions tell of changes only, so the present state is applied by hand, here and below.
    dim();

    follow(locale, [=] { call(effects->updateLocale, locale()); });
    follow(themeMode, [=] {
        call(effects->changeThemeMode, themeMode());
        Event::bus().fire(ThemeEvent {});
    });
    const auto paint = [=] { start(updateTheme(effects), "changing the themes"); };
    follow(lightSeedColor, paint);
    follow(darkSeedColor, paint);
    follow(algorithm, paint);
    follow(globalFontName, paint);
    follow(autoRotate, [=] { call(effects->setOrientations, orientations()); });
    call(effects->setOrientations, orientations());
    call(effects->changeThemeMode, themeMode());

    // Loads the font alone; the themes are replaced only on later changes.
    start(loadFont(effects), "loading the font");
}

}
