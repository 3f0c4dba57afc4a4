/*
 * Loads one address in a page that nobody sees and runs scripts in it. The constructor prepares
 * profile, settings and start scripts, connects the signals, and only then hands over the cookies.
 * The load begins when the last cookie is in or a timer ends, whichever comes first. From then on
 * the engine's signals keep the flags that tell callers how far the page has come. Navigations
 * must pass `mayLoad` and also the page's own rules on schemes and hosts.
 */
#include "hidden_web_page.h"

#include <QTimer>
#include <QWebEngineCookieStore>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>

namespace reader {

// Questions of the page are answered with no, at once.
class HiddenWebPage::Page : public QWebEnginePage {
public:
    Page(QWebEngineProfile* profile, std::function<bool(const QUrl&)> mayLoad)
        : QWebEnginePage(profile)
        , m_mayLoad(std::move(mayLoad))
    {
    }

protected:
    // Without a page to put it in, the engine opens no window.
    QWebEnginePage* createWindow(WebWindowType) override { return nullptr; }
    QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }
    void javaScriptAlert(const QUrl&, const QString&) override { }
    bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
    bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override { }

    // A server may send it on before its document comes; then it stays on its site.
    bool acceptNavigationRequest(const QUrl& to, NavigationType, bool isMainFrame) override
    {
        // The engine follows a redirect while it still asks the interceptor.
        if (!m_mayLoad(to))
            return false;
        const bool isWeb = to.scheme() == QLatin1String("http") || to.scheme() == QLatin1String("https");
        // Frames within the page may show other hosts, and the "about" and "data" documents that
        // sites often fill by script.
        if (!isMainFrame)
            return isWeb || to.scheme() == QLatin1String("about") || to.scheme() == QLatin1String("data");
        const QUrl shown = history()->currentItem().url();
        return isWeb && (shown.isEmpty() || shown.scheme() == QLatin1String("about") || shown.host() == to.host());
    }

private:
    const std::function<bool(const QUrl&)> m_mayLoad;
};

namespace {

// The engine never draws what nobody sees, and calls no script that waits for it: many sites write their text then.
const QString drawing = QStringLiteral(R"(
(() => {
    for (const [name, value] of [["innerWidth", 390], ["innerHeight", 844]])
        Object.defineProperty(window, name, {get: () => value, configurable: true});
    window.requestAnimationFrame = draw => setTimeout(() => draw(performance.now()), 16);
    window.cancelAnimationFrame = clearTimeout;
})())");

QWebEngineScript scriptAtStart(const QString& source, QWebEngineScript::ScriptWorldId world)
{
    QWebEngineScript script;
    script.setSourceCode(source);
    // This runs before the page's own scripts, so they already find the replaced functions when
    // they first call them.
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(world);
    return script;
}

}

// The page is made with the profile's address, so the profile must be complete by then; the order
// of the members in the class sees to that.
HiddenWebPage::HiddenWebPage(const HiddenLoad& what)
    : m_guard(what.mayLoad)
    , m_page(std::make_unique<Page>(&m_profile, what.mayLoad))
    , m_waitingCookies(what.cookies.size())
{
    m_profile.setHttpUserAgent(what.userAgent);
    m_profile.setUrlRequestInterceptor(&m_guard);
    m_page->setAudioMuted(true);
    QWebEngineSettings& settings = *m_page->settings();
    settings.setAttribute(QWebEngineSettings::AutoLoadImages, false);
    settings.setAttribute(QWebEngineSettings::AutoLoadIconsForPage, false);
    settings.setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false);
    settings.setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
    settings.setAttribute(QWebEngineSettings::PdfViewerEnabled, false);
    settings.setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    // Few leave it out, and those mean this.
    settings.setDefaultTextEncoding(QStringLiteral("UTF-8"));
    settings.setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);

    // The caller's script gets a world of its own, where the page's variables can't clash with it.
    // The drawing functions must go into the main world, since only there do the page's scripts
    // see them.
    m_page->scripts().insert(
        {scriptAtStart(what.script, QWebEngineScript::ApplicationWorld), scriptAtStart(drawing, QWebEngineScript::MainWorld)});

    QObject::connect(m_page.get(), &QWebEnginePage::loadingChanged, m_page.get(), [this](const QWebEngineLoadingInfo& load) {
        // The timers of pages in the background have one turn a second.
        m_page->setVisible(true);
        // A load that starts clears both flags. One that was stopped counts as complete, not as
        // failed.
        m_hasFailed = load.status() == QWebEngineLoadingInfo::LoadFailedStatus;
        m_isComplete = load.status() != QWebEngineLoadingInfo::LoadStartedStatus && !m_hasFailed;
    });
    QObject::connect(m_page.get(), &QWebEnginePage::urlChanged, m_page.get(), [this] { m_hasCome = true; });
    QObject::connect(m_page.get(), &QWebEnginePage::featurePermissionRequested, m_page.get(),
        [this](const QUrl& origin, QWebEnginePage::Feature feature) {
            m_page->setFeaturePermission(origin, feature, QWebEnginePage::PermissionDeniedByUser);
        });

    // The engine takes them in its own time.
    auto* store = m_profile.cookieStore();
    // With three cookies the third signal begins the load. Cookies that the page itself sets later
    // are counted too, which does no harm, as `load` acts only once.
    QObject::connect(store, &QWebEngineCookieStore::cookieAdded, m_page.get(), [this, url = what.url] {
        if (--m_waitingCookies == 0)
            load(url);
    });
    for (const QNetworkCookie& cookie : what.cookies)
        store->setCookie(cookie, what.url);
    // It says nothing of those that it refuses.
    QTimer::singleShot(what.cookies.isEmpty() ? 0 : 500, m_page.get(), [this, url = what.url] { load(url); });
}

void HiddenWebPage::load(const QUrl& url)
{
    // `exchange` gives the old value, so the first call loads and later ones, from the timer or
    // from another cookie, do nothing.
    if (!std::exchange(m_hasBegun, true))
        m_page->load(url);
}

void HiddenWebPage::run(const QString& script, std::function<void(const QVariant&)> done)
{
    // The world is that of the start script, so `script` can use what that one has defined. The
    // result comes later, through `done`.
    m_page->runJavaScript(script, QWebEngineScript::ApplicationWorld, done);
}

}
