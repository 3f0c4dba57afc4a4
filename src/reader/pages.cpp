#include "reader/pages.h"

#include "reader/flip/flip_area.h"
#include "reader/flip/less_blue.h"
#include "reader/flip/page_curl.h"
#include "reader/pages/html_text.h"
#include "reader/pages/page_paper.h"
#include "reader/pages/reading_figures.h"
#include "reader/panels/read3rd_panel.h"
#include "reader/reader3rd_logic.h"
#include "reader/screen_reader.h"
#include "ui/navigation/routes.h"
#include "ui/window/last_tasks.h"

#include <QQmlEngine>

namespace reader {

static void registerTypes()
{
    constexpr auto module = "Reader.Reading";
    qmlRegisterType<ReadingFigures>(module, 1, 0, "ReadingFigures");
    qmlRegisterSingletonType<ScreenReader>(module, 1, 0, "ScreenReader", [](QQmlEngine*, QJSEngine*) {
        QQmlEngine::setObjectOwnership(&ScreenReader::shared(), QQmlEngine::CppOwnership);
        return &ScreenReader::shared();
    });
    qmlRegisterUncreatableType<Read3rdPanel>(module, 1, 0, "ReadPanel", QStringLiteral("Panels belong to the reader"));
    qmlRegisterType<FlipArea>(module, 1, 0, "FlipArea");
    qmlRegisterType<HtmlText>(module, 1, 0, "HtmlText");
    qmlRegisterType<LessBlue>(module, 1, 0, "LessBlue");
    qmlRegisterType<PageCurl>(module, 1, 0, "PageCurl");
    qmlRegisterType<PagePaper>(module, 1, 0, "PagePaper");
}

// The book is still open.
static Task<> savePlace()
{
    if (auto* reader = Logic::find<Reader3rdLogic>())
        co_await reader->content.read();
}

void addReaderPages()
{
    registerTypes();
    LastTasks::add(QStringLiteral("saving the position"), savePlace);
    routes::add<Reader3rdLogic>("/read3rd", "Reading/Reader3rdPage.qml");
}

}
