// All pages of the program by their route names.
#pragma once

#include "ui/navigation/routes.h"

#include <QList>

namespace reader {

namespace R {

struct Entry {
    QString name;
    // Without a view while the page doesn't exist yet: the name then shows the error page.
    RoutePage page;
};

const QList<Entry>& pages();

}

// Called once, before the first page opens.
void registerRoutes();

}
