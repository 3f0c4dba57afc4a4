// The reading screen in a window, over a library of its own, with hands that drag, turn the wheel and type.
#pragma once

#include "books/file_import.h"
#include "reader/qml_types.h"
#include "reader/reader3rd_logic.h"
#include "script/js_engine.h"
#include "settings/folder.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "support/outcome.h"
#include "support/settle.h"
#include "ui/navigator.h"
#include "ui/reader_app.h"
#include "ui/routes.h"

#include <QTest>

namespace reader {

class ReadingScreen {
public:
    explicit ReadingScreen(QSize size = {1024, 768})
    {
        FsEntities::initDirs();
        await(Prefs::setup());
        JsEngine::loadPresetJs();
        registerReadingTypes();
        routes::add<Reader3rdLogic>(QStringLiteral("/read3rd"), QStringLiteral("Reading/Reader3rdPage.qml"));
        m_app = std::make_unique<ReaderApp>();
        window().resize(size);
        window().show();
    }

    QQuickView& window() { return m_app->window(); }
    QQuickItem* contentItem() { return window().contentItem(); }

    // From a file, as the user imports it.
    static BookPtr import(const QString& path)
    {
        QSet<QString> known;
        for (const BookPtr& book : await(Dbm::book().gets()))
            known.insert(book->bookUrl);
        await(FileImport::dealFiles({path}, false, false));
        for (const BookPtr& book : await(Dbm::book().gets())) {
            if (!known.contains(book->bookUrl))
                return book;
        }
        return nullptr;
    }

    Reader3rdLogic* open(const BookPtr& book, const RouteParameters& parameters = {})
    {
        Navigator::shared().open(QStringLiteral("/read3rd"), QVariant::fromValue(book), parameters);
        return Logic::find<Reader3rdLogic>();
    }
    void leave()
    {
        Navigator::shared().close();
        settle(window());
    }

    void click(const QPoint& point) { QTest::mouseClick(&window(), Qt::LeftButton, {}, point); }
    // In steps, as a hand moves, over that time. Without `release` the page stays between two.
    void drag(const QPoint& from, const QPoint& to, int milliseconds = 120, bool release = true)
    {
        QTest::mousePress(&window(), Qt::LeftButton, {}, from);
        constexpr int steps = 8;
        for (int i = 1; i <= steps; ++i) {
            QTest::qWait(milliseconds / steps);
            QTest::mouseMove(&window(), from + (to - from) * i / steps);
        }
        if (release)
            this->release(to);
    }
    void release(const QPoint& point) { QTest::mouseRelease(&window(), Qt::LeftButton, {}, point); }
    void turnWheel(int angle)
    {
        const QPointF centre(window().width() / 2.0, window().height() / 2.0);
        QWheelEvent event(centre, window().mapToGlobal(centre), {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&window(), &event);
    }
    void type(Qt::Key key) { QTest::keyClick(&window(), key); }

private:
    std::unique_ptr<ReaderApp> m_app;
};

}
