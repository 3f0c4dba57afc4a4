/*
 * Joins an engine page, its profile and a request filter in one object behind `HiddenPage`. The
 * flags are set by the engine's signals and merely read here, so callers ask again until the page
 * is ready.
 */
#pragma once

#include "ui/web/browser_engine.h"

#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>

namespace reader {

class HiddenWebPage : public HiddenPage {
public:
    explicit HiddenWebPage(const HiddenLoad& what);

    bool hasCome() const override { return m_hasCome; }
    bool isComplete() const override { return m_isComplete; }
    bool hasFailed() const override { return m_hasFailed; }
    void run(const QString& script, std::function<void(const QVariant&)> done) override;

private:
    class Page;
    class Guard : public QWebEngineUrlRequestInterceptor {
    public:
        explicit Guard(std::function<bool(const QUrl&)> mayLoad) : m_mayLoad(std::move(mayLoad)) { }
        // This sees the requests for scripts, styles and data as well, not just navigations.
        void interceptRequest(QWebEngineUrlRequestInfo& request) override { request.block(!m_mayLoad(request.requestUrl())); }

    private:
        const std::function<bool(const QUrl&)> m_mayLoad;
    };
    void load(const QUrl& url);

    // Before the profile, and that before the page, which must end first.
    Guard m_guard;
    QWebEngineProfile m_profile;
    std::unique_ptr<QWebEnginePage> m_page;
    // Cookies handed over but not yet reported as added; it may fall below zero.
    qsizetype m_waitingCookies;
    bool m_hasBegun = false;
    // Stays set once the address has first changed, even if the load fails later.
    bool m_hasCome = false;
    bool m_isComplete = false;
    bool m_hasFailed = false;
};

}
