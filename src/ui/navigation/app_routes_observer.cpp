#include "ui/navigation/app_routes_observer.h"

#include "ui/navigation/navigator.h"

namespace reader {

AppRoutesObserver& AppRoutesObserver::shared()
{
    static AppRoutesObserver observer;
    return observer;
}

void AppRoutesObserver::didPush(Route* route)
{
    if (!m_routes.contains(route))
        m_routes.append(route);
}

void AppRoutesObserver::didPop(Route* route) { m_routes.removeOne(route); }

void AppRoutesObserver::didReplace(Route* route, Route* old)
{
    const qsizetype place = m_routes.indexOf(old);
    if (place >= 0)
        m_routes[place] = route;
}

bool AppRoutesObserver::hasRoute(const QString& name) const
{
    return std::any_of(
        m_routes.begin(), m_routes.end(), [&](const Route* route) { return RouteName::path(route->name()) == name; });
}

void AppRoutesObserver::removeRoute(const QString& name)
{
    const QList<Route*> routes = m_routes;
    for (Route* route : routes) {
        if (RouteName::path(route->name()) == name)
            Navigator::shared().close(route);
    }
}

}
