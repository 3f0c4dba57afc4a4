// Keeps the list of the open routes, so that the program can ask whether a reader is open, and drop it.
#pragma once

#include <QList>
#include <QString>

namespace reader {

class Route;

class AppRoutesObserver {
public:
    static AppRoutesObserver& shared();

    void didPush(Route* route);
    void didPop(Route* route);
    void didReplace(Route* route, Route* old);

    // Whether a route of that name is open, whatever its parameters.
    bool hasRoute(const QString& name) const;
    // Closes all routes of that name, wherever they lie.
    void removeRoute(const QString& name);

    // In the order in which they were opened.
    const QList<Route*>& routes() const { return m_routes; }

private:
    QList<Route*> m_routes;
};

}
