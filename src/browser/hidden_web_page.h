#pragma once

#include "ui/web/browser_engine.h"

#include <QWebEnginePage>
#include <QWebEngineProfile>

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
    void load(const QUrl& url);

    // Before the page, which must end first.
    QWebEngineProfile m_profile;
    std::unique_ptr<QWebEnginePage> m_page;
    qsizetype m_waitingCookies;
    bool m_hasBegun = false;
    bool m_hasCome = false;
    bool m_isComplete = false;
    bool m_hasFailed = false;
};

}
