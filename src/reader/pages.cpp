#include "reader/pages.h"

#include "reader/reader3rd_logic.h"
#include "ui/navigation/routes.h"
#include "ui/qml_module.h"
#include "ui/window/last_tasks.h"

// Made by the build.
void qml_register_types_Reader_Reading();

namespace reader {

// The book is still open.
static Task<> saveReading()
{
    auto* reader = Logic::find<Reader3rdLogic>();
    if (!reader)
        co_return;
    // The book's theme is written before the place, for which this waits.
    reader->theme.saveAll();
    co_await reader->content.read();
}

void addReaderPages()
{
    ui::keepTypes(qml_register_types_Reader_Reading);
    LastTasks::add(QStringLiteral("saving the position"), saveReading);
    routes::add<Reader3rdLogic>("/read3rd", "Reading/Reader3rdPage.qml");
}

}
