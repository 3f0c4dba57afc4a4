// The browser engine as a module of the program: loaded with the first page that needs it.
#include "cookie_list.h"
#include "hidden_web_page.h"

#include <QCoreApplication>
#include <QQuickWebEngineProfile>
#include <QWebEngineCookieStore>

namespace reader {

class BrowserModule : public QObject, public BrowserEngine {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.BrowserEngine")
    Q_INTERFACES(reader::BrowserEngine)

public:
    void setLocale(const QLocale& locale) override
    {
        m_locale = locale;
        if (m_profile)
            m_profile->setHttpAcceptLanguage(languages());
    }
    QObject* profile(const QString& storage, const QString& cache) override
    {
        if (!m_profile) {
            begin();
            m_profile = new QQuickWebEngineProfile(QCoreApplication::instance());
            m_profile->setStorageName(QStringLiteral("reader"));
            m_profile->setPersistentStoragePath(storage);
            m_profile->setCachePath(cache);
            // From here on it writes, and some of that stays in the folder that it has now.
            m_profile->setOffTheRecord(false);
            // Sites would take who comes without them for somebody new, and the jar's, which lasts, would go with them.
            m_profile->setPersistentCookiesPolicy(QQuickWebEngineProfile::ForcePersistentCookies);
#if QT_VERSION >= QT_VERSION_CHECK(6, 8, 0)
            // Who may use the camera is asked anew for each page, here as everywhere.
            m_profile->setPersistentPermissionsPolicy(QQuickWebEngineProfile::PersistentPermissionsPolicy::AskEveryTime);
#endif
            m_profile->setHttpAcceptLanguage(languages());
            m_cookies = std::make_unique<CookieList>(*m_profile->cookieStore());
        }
        return m_profile;
    }
    bool clearCache() override
    {
        if (m_profile)
            m_profile->clearHttpCache();
        return m_profile;
    }
    QList<QNetworkCookie> cookiesOf(const QString& site) const override
    {
        return m_cookies ? m_cookies->of(site) : QList<QNetworkCookie>();
    }
    QList<QNetworkCookie> takeDeletedCookies(const QString& site) override
    {
        return m_cookies ? m_cookies->takeDeleted(site) : QList<QNetworkCookie>();
    }
    void giveCookie(const QNetworkCookie& cookie, const QUrl& url) override
    {
        if (m_profile)
            m_profile->cookieStore()->setCookie(cookie, url);
    }
    std::unique_ptr<HiddenPage> load(const HiddenLoad& what) override
    {
        begin();
        return std::make_unique<HiddenWebPage>(what);
    }

private:
    // The engine begins with the first profile, and speaks the language that it finds then.
    void begin()
    {
        if (std::exchange(m_hasBegun, true))
            return;
        const QLocale before;
        QLocale::setDefault(m_locale);
        const QQuickWebEngineProfile first;
        QLocale::setDefault(before);
    }
    QString languages() const
    {
        const QString name = m_locale.name().replace(u'_', u'-');
        const QString language = name.section(u'-', 0, 0);
        return name + QStringLiteral(",%1;q=0.9").arg(language) + (language == u"en" ? QString() : QStringLiteral(",en;q=0.8"));
    }

    QLocale m_locale;
    bool m_hasBegun = false;
    QQuickWebEngineProfile* m_profile = nullptr;
    std::unique_ptr<CookieList> m_cookies;
};

}

#include "browser_module.moc"
