// Fired when another page comes to the top: lists reload when their own page is back.
#pragma once

#include <QString>

namespace reader {

// Names with their parameters.
struct Routing {
    QString current;
};

struct RouteEvent {
    Routing routing;
    // Empty the first time.
    QString previous;
};

}
