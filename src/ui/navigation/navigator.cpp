/*
 * Keeps every open route in one list, the topmost last, and is the place where entries are added
 * and removed. Opening ends in push() and closing in take(), and both call arrange() so that each
 * route learns whether it is on top or hidden. take() doesn't emit changed() itself, so a caller
 * can remove several entries and announce them once.
 */
#include "ui/navigation/navigator.h"

#include <QQmlEngine>

namespace reader {

Navigator& Navigator::shared()
{
    static Navigator navigator;
    return navigator;
}

Deferred<QVariant> Navigator::open(const QString& name, const QVariant& argument, const RouteParameters& parameters)
{
    return push(new Route(RouteName::make(name, parameters), argument), m_routes.size());
}

Deferred<QVariant> Navigator::show(Route::Kind kind, Overlay overlay)
{
    return push(new Route(kind, std::move(overlay)), m_routes.size());
}

Deferred<QVariant> Navigator::replace(const QString& name, const QVariant& argument, const RouteParameters& parameters)
{
    // From [A, B, dialog], replacing with C first takes the dialog, then gives [A, B, C], then [A,
    // C]. B goes last, so the stack isn't empty in between. Without a page, old is null and the
    // loop empties the stack.
    Route* old = page();
    while (top() != old)
        take(top(), {});
    auto* route = new Route(RouteName::make(name, parameters), argument);
    if (!old)
        return push(route, 0);
    const Deferred<QVariant> result = push(route, m_routes.size());
    take(old, {});
    emit changed();
    return result;
}

void Navigator::exchange(Route* old, const QVariant& argument, const RouteParameters& parameters)
{
    auto* route = new Route(RouteName::make(RouteName::path(old->name()), parameters), argument);
    route->m_former = old;
    route->m_shown = old->m_shown;
    // Whoever awaits the old route now holds the new one's result; take() below resolves only the
    // unused one. That comes after push(), so the old frame is still there when opened() is
    // emitted.
    std::swap(route->m_result, old->m_result);
    const qsizetype place = m_routes.indexOf(old);
    m_routes.removeAt(place);
    push(route, place);
    take(old, {});
}

Deferred<QVariant> Navigator::push(Route* route, qsizetype place)
{
    QQmlEngine::setObjectOwnership(route, QQmlEngine::CppOwnership);
    m_routes.insert(place, route);
    route->begin();
    arrange();
    // Its logic may have closed it already.
    if (route->isOpen())
        emit opened(route);
    emit changed();
    return route->result();
}

void Navigator::take(Route* route, const QVariant& result)
{
    // Off the list before it ends, so code that reacts to the end finds the stack without it.
    // While frames still hold the route, release() deletes it later.
    m_routes.removeOne(route);
    arrange();
    route->end(result);
    if (route->m_held == 0)
        route->deleteLater();
}

void Navigator::close(const QVariant& result)
{
    if (Route* route = top())
        close(route, result);
}

void Navigator::close(Route* route, const QVariant& result)
{
    // A second close of the same route does nothing.
    if (!m_routes.contains(route) || route == m_routes.first())
        return;
    take(route, result);
    emit changed();
}

void Navigator::closeUntil(const std::function<bool(const Route&)>& fits)
{
    while (m_routes.size() > 1 && !fits(*top()))
        take(top(), {});
    emit changed();
}

void Navigator::back()
{
    if (Route* route = top())
        route->back();
}

Route* Navigator::page() const
{
    for (auto each = m_routes.rbegin(); each != m_routes.rend(); ++each) {
        if ((*each)->kind() == Route::Page)
            return *each;
    }
    return nullptr;
}

QString Navigator::current() const
{
    const Route* route = page();
    return route ? route->name() : QString();
}

void Navigator::arrange()
{
    bool covered = false;
    // A copy, since setPlace() emits a signal whose handlers may change the stack. In [A, B,
    // dialog] only A is covered, and only once B's shown has reached 1.
    const QList<Route*> routes = m_routes;
    for (auto each = routes.rbegin(); each != routes.rend(); ++each) {
        Route* route = *each;
        route->setPlace(route == routes.last(), covered);
        covered = covered || (route->kind() == Route::Page && route->shown() >= 1);
    }
}

}
