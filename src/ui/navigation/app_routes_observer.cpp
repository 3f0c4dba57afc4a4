/*
 * Closes the open routes whose path equals the name.
 */
#include "ui/navigation/app_routes_observer.h"

#include "ui/navigation/navigator.h"

namespace reader {

void AppRoutesObserver::removeRoute(const QString& name)
{
    // A copy, as closing a route may change the navigator's own list.
    const QList<Route*> routes = Navigator::shared().routes();
    for (Route* route : routes) {
        if (RouteName::path(route->name()) == name)
            Navigator::shared().close(route);
    }
}

}
