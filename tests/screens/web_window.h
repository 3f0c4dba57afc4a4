// The program's window with a web page in it, and a site for that page: tests derive from it.
#pragma once

#include "net/cookie_store.h"
#include "support/program.h"
#include "support/quick_motion.h"
#include "support/test_site.h"
#include "ui/navigation/navigator.h"
#include "ui/web/webview_logic.h"
#include "ui/window/reader_app.h"

#include <QQuickItem>
#include <QTest>

namespace reader {

class WebWindow {
public:
    WebWindow()
    {
        startProgram();
        await(CookieStore::setup());
        m_app = std::make_unique<ReaderApp>();
        window().resize(375, 667);
        window().show();
        (void)QTest::qWaitForWindowExposed(&window());
    }

    QQuickWindow& window() { return m_app->window(); }

    static TestSite::Answer page(const QByteArray& title, const QByteArray& body = {}, const QByteArray& script = {})
    {
        return "<!doctype html><title>" + title + "</title><body style='height:3000px'>" + body + "<script>" + script
            + "</script>";
    }

    static WebviewLogic* open(const RouteParameters& parameters, const QVariantMap& argument = {})
    {
        Navigator::shared().open("/web", argument.isEmpty() ? QVariant() : QVariant(argument), parameters);
        return dynamic_cast<WebviewLogic*>(Navigator::shared().top()->logic());
    }
    // Closes whatever lies over the first page.
    static void closeAll()
    {
        Navigator::shared().closeUntil([](const Route& route) { return !route.isClosable(); });
        QTest::qWait(50);
    }
    static bool hasDialog() { return Navigator::shared().top()->kind() == Route::Dialog; }

    // Once the page has that title.
    void click(WebviewLogic* logic, const QString& title, QPoint place = {100, 100})
    {
        QTRY_COMPARE(logic->page()->title(), title);
        // What is pressed before its text is drawn doesn't reach it.
        const int drawn = m_site.count("/drawn");
        run("new PerformanceObserver(() => fetch('" + m_site.url("/drawn")
            + "', {mode: 'no-cors'})).observe({type: 'paint', buffered: true})");
        QTRY_VERIFY(m_site.count("/drawn") > drawn);
        QTest::mousePress(&window(), Qt::LeftButton, {}, place);
        // As long as people hold it.
        QTest::qWait(100);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, place);
    }

    // In all pages that are open.
    void run(const QString& script)
    {
        for (QQuickItem* item : window().contentItem()->findChildren<QQuickItem*>()) {
            if (item->inherits("QQuickWebEngineView"))
                QVERIFY(QMetaObject::invokeMethod(item, "runJavaScript", Q_ARG(QString, script)));
        }
    }

    TestSite m_site;

private:
    const QuickMotion m_motion;
    std::unique_ptr<ReaderApp> m_app;
};

}
