// The one stack of everything that is open: pages, dialogs, sheets and popovers. Each gives a result when it closes.
//
//   Navigator& navigator = Navigator::shared();
//   navigator.open("/book", QVariant::fromValue(book), {{"hasExtra", "true"}});
//   const QVariant result = co_await navigator.open("/change", QVariant::fromValue(book));
//   const QVariant answer = co_await navigator.show(Route::Dialog, {"Ui/ConfirmDialog.qml", {{"message", text}}});
//   navigator.close(result);                      // the topmost, whatever it is
//
// Arguments and results are any C++ type in a QVariant; whoever dismisses a thing gives an invalid one.
// In QML it is the singleton of the same name (qml_navigator.h).
#pragma once

#include "ui/navigation/route.h"
#include "ui/navigation/route_name.h"

#include <QObject>

namespace reader {

class Navigator : public QObject {
    Q_OBJECT

public:
    static Navigator& shared();

    // Nobody has to wait for the result.
    Deferred<QVariant> open(const QString& name, const QVariant& argument = {}, const RouteParameters& parameters = {});
    // The same in place of the topmost page, and of what lies over it.
    Deferred<QVariant> replace(const QString& name, const QVariant& argument = {}, const RouteParameters& parameters = {});
    // Another page of that kind in its place, whatever lies over it. Nobody sees it come: the old one stays in sight until the
    // other has something to show, and whoever waits for its result waits for the other's.
    void exchange(Route* old, const QVariant& argument, const RouteParameters& parameters = {});
    Deferred<QVariant> show(Route::Kind kind, Overlay overlay);

    // The first page never closes.
    void close(const QVariant& result = {});
    void close(Route* route, const QVariant& result = {});
    // Closes from the top down to the first one that fits, which stays.
    void closeUntil(const std::function<bool(const Route&)>& fits);
    // The user's wish to leave the topmost: Escape, the mouse's back button.
    void back();

    // All open routes, the topmost last.
    const QList<Route*>& routes() const { return m_routes; }
    Route* top() const { return m_routes.isEmpty() ? nullptr : m_routes.last(); }
    // The topmost page, and its name with parameters: dialogs and the like don't count.
    Route* page() const;
    QString current() const;

signals:
    void opened(reader::Route* route);
    // After each opening and closing, when the stack is as it stays.
    void changed();
    // A page shows a panel of its own, or has put it away.
    void panelsChanged();

private:
    friend class Route;
    Navigator() = default;
    Deferred<QVariant> push(Route* route, qsizetype place);
    void take(Route* route, const QVariant& result);
    // Tells each entry whether it is on top and whether it can be seen.
    void arrange();

    QList<Route*> m_routes;
};

}
