/*
 * Makes Read3rdPanel's enums reachable from QML as ReadPanel, while creating one there is refused.
 */
#include "reader/qml_types.h"

#include "reader/read3rd_panel.h"

#include <QtQml/qqml.h>

namespace reader {

void registerReadingTypes()
{
    constexpr auto module = "Reader.Reading";
    qmlRegisterUncreatableType<Read3rdPanel>(module, 1, 0, "ReadPanel", QStringLiteral("Panels belong to the reader"));
}

}
