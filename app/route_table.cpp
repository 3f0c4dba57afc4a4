#include "route_table.h"

#include "ui/routes.h"

namespace reader {

void registerRoutes() { routes::add(QStringLiteral("/not_found"), QStringLiteral("Ui/ErrorPage.qml")); }

}
