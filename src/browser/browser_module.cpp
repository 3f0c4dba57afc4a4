// The browser engine as a module of the program: loaded with the first page that needs it.
#include "cookie_list.h"
#include "hidden_web_page.h"

#include <QCoreApplication>
#include <QQuickWebEngineProfile>

namespace reader {

class BrowserModule : public QObject, public BrowserEngine {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "reader.BrowserEngine")
    Q_INTERFACES(reader::BrowserEngine)

public:
    QObject* profile(const QString& storage, const QString& cache) override
    {
        if (!m_profile) {
            m_profile = new QQuickWebEngineProfile(QCoreApplication::instance());
            m_profile->setStorageName(QStringLiteral("reader"));
            m_profile->setOffTheRecord(false);
            m_profile->setPersistentStoragePath(storage);
            m_profile->setCachePath(cache);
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
    QList<QNetworkCookie> cookiesFor(const QUrl& url) const override
    {
        return m_cookies ? m_cookies->of(url) : QList<QNetworkCookie>();
    }
    std::unique_ptr<HiddenPage> load(const HiddenLoad& what) override { return std::make_unique<HiddenWebPage>(what); }

private:
    QQuickWebEngineProfile* m_profile = nullptr;
    std::unique_ptr<CookieList> m_cookies;
};

}

#include "browser_module.moc"
