/*
 * Builds the program's window and ties the rest of the program to it. The engine is made first by
 * loadViews, so that views compile while other things start, and is then handed to the
 * constructor. That connects the signals, sets language and themes, opens the first route and only
 * then loads the root view. Afterwards it reacts: changed settings, routes, life cycle and system
 * brightness each arrive at a method here, which applies them or fires an event on the bus.
 */
#include "ui/window/reader_app.h"

#include "base/events.h"
#include "base/global.h"
#include "settings/date_time_ext.h"
#include "settings/system_effects.h"
#include "settings/trans.h"
#include "ui/adverts/advert_helper.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/route_event.h"
#include "ui/navigation/route_name.h"
#include "ui/navigation/routes.h"
#include "ui/qml_module.h"
#include "ui/theme/app_themes.h"
#include "ui/theme/fonts.h"
#include "ui/window/app_screen.h"
#include "ui/window/system_appearance.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QQuickItem>

namespace reader {

namespace {

// Serves both the start and later changes of the setting. The name comes last because it is
// translated with the locale set above; changing it also renames the window.
void speak(const Locale& locale)
{
    Trans::setLocale(locale);
    DateTimeExt::setLocale(locale.language);
    Fonts::setLanguage(locale.language, locale.country.value_or(QString()));
    QGuiApplication::setApplicationDisplayName(Trans::tr(QStringLiteral("common_appName")));
}

// A stored colour that is none.
void reportUnknown(const Pref<Color>& seed)
{
    // Nothing stored is the normal case and isn't reported.
    const Json* stored = Prefs::box().find(seed.key());
    if (stored && !Stored<Color>::read(*stored))
        qInfo().noquote() << "-->" << seed.key() << "is no colour: the usual one takes its place";
}

const QString rootView = QStringLiteral("Ui/RootView.qml");

}

std::unique_ptr<QQmlEngine> ReaderApp::loadViews()
{
    auto engine = std::make_unique<QQmlEngine>();
    ui::addTypes(*engine);
    // Compiled in the background ahead of their use. The components belong to the engine and go
    // with it.
    for (const QString& view : {rootView, QStringLiteral("Ui/RouteFrame.qml"), routes::find(QStringLiteral("/")).view})
        new QQmlComponent(engine.get(), routes::viewUrl(view), QQmlComponent::Asynchronous, engine.get());
    return engine;
}

ReaderApp::ReaderApp(std::unique_ptr<QQmlEngine> engine) : m_engine(std::move(engine))
{
    ui::loadFonts();
    m_brightnessThrottle.setSingleShot(true);
    m_brightnessThrottle.setInterval(500);
    connect(&m_lifecycle, &AppLifecycle::changed, this, &ReaderApp::didChangeAppLifecycleState);
    connect(&SystemAppearance::shared(), &SystemAppearance::changed, this, &ReaderApp::didChangePlatformBrightness);
    connect(&Navigator::shared(), &Navigator::changed, this, &ReaderApp::routingCallback);
    // The title's connection below must stand before speak is called, which sets the name for the
    // first time.
    Screen::setShared(std::make_unique<AppScreen>());

    // Desktops are told the title once only, unless it is the window's own.
    connect(qGuiApp, &QGuiApplication::applicationDisplayNameChanged, &m_window,
        [this] { m_window.setTitle(QGuiApplication::applicationDisplayName()); });
    speak(PrefsSystem::locale());
    reportUnknown(PrefsSystem::lightSeedColor);
    reportUnknown(PrefsSystem::darkSeedColor);
    AppThemes::apply();

    // The handler below prints the warnings in the log's form; without this line they would appear
    // twice.
    m_engine->setOutputWarningsToStandardError(false);
    connect(m_engine.get(), &QQmlEngine::warnings, this, [](const QList<QQmlError>& warnings) {
        for (const QQmlError& warning : warnings)
            qWarning().noquote() << "-->" << warning.toString();
    });
    Navigator::shared().open(QStringLiteral("/"));
    m_window.setResizeMode(QQuickView::SizeRootObjectToView);
    m_window.setSource(routes::viewUrl(rootView));
    // Checked before the root object is used: without a loaded view there is none to connect to.
    if (m_window.status() != QQuickView::Ready)
        throw std::runtime_error("the views can't be loaded");
    connect(m_window.rootObject(), SIGNAL(twoFingerTap()), this, SLOT(toSpeech()));
    listenSystem();
}

// Lists delete their rows later: that would be after the application object, without which no text can be measured.
ReaderApp::~ReaderApp()
{
    m_window.setSource({});
    // The null receiver makes this cover the pending deletions of all objects, not just the
    // window's.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

// Hands the settings their effects on the running program. Brightness turns into its opposite, the
// strength of the veil: 0.3 gives a dimming of 0.7, and no value gives 0, no veil.
void ReaderApp::listenSystem()
{
    SystemEffects effects;
    effects.changeThemeMode = [](ThemeMode) { AppThemes::apply(); };
    effects.replaceThemes = [] { AppThemes::apply(); };
    effects.updateLocale = speak;
    effects.loadFont = [](QString name) -> Task<> {
        co_await fontLoaderFor(name).load();
        AppThemes::apply();
    };
    // The screen's own brightness is out of a window's reach: a veil over the window stands in for it.
    effects.setBrightness
        = [this](std::optional<double> brightness) { m_window.rootObject()->setProperty("dimming", 1 - brightness.value_or(1)); };
    PrefsSystem::listenSystem(std::move(effects));
}

// Does nothing without a book being read aloud, or when a speech page is already open, so that a
// second tap doesn't open another.
void ReaderApp::toSpeech()
{
    if (speechBookUrl && !speechBookUrl().isEmpty() && !Navigator::shared().current().startsWith(QLatin1String("/speech")))
        Navigator::shared().open(QStringLiteral("/speech"));
}

void ReaderApp::routingCallback()
{
    // The navigator may report a change that leaves the current route as it was; listeners get an
    // event only when it differs from the last. For the first route the previous one is empty.
    const QString current = Navigator::shared().current();
    if (current == m_lastRoute)
        return;
    // What follows may be a page's whole address.
    qInfo().noquote() << "--> routingCallback:" << RouteName::path(current);
    Event::bus().fire(RouteEvent {{current}, m_lastRoute.value_or(QString())});
    m_lastRoute = current;
}

void ReaderApp::didChangeAppLifecycleState(AppLifecycleState state)
{
    // Stored before the event is fired, so that listeners who look at the shared state find the
    // new one.
    Global::shared().state = state;
    Event::bus().fire(AppLifeEvent {state});
    if (state == AppLifecycleState::resumed)
        start(AdvertHelper::shared().showSplashAd(), QStringLiteral("showing a splash"));
}

void ReaderApp::didChangePlatformBrightness()
{
    if (PrefsSystem::themeMode() != ThemeMode::system)
        return;
    AppThemes::apply();
    // The themes above follow every change, but the event is held back while paused and for 500 ms
    // after the last one fired. Changes at 0, 200 and 600 ms fire it at 0 and 600.
    if (Global::shared().state == AppLifecycleState::paused || m_brightnessThrottle.isActive())
        return;
    Event::bus().fire(ThemeEvent {});
    m_brightnessThrottle.start();
}

}
