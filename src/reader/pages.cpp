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
#include "ui/qml_module.h"
#include "ui/window/last_tasks.h"

#include <QQmlEngine>

// Made by the build.
void qml_register_types_Reader_Reading();

namespace reader {

// The book is still open.
static Task<> savePlace()
{
    if (auto* reader = Logic::find<Reader3rdLogic>())
        co_await reader->content.read();
}

void addReaderPages()
{
    ui::keepTypes(qml_register_types_Reader_Reading);
    LastTasks::add(QStringLiteral("saving the position"), savePlace);
    routes::add<Reader3rdLogic>("/read3rd", "Reading/Reader3rdPage.qml");
}

}
