// Which page a route name shows. The table of all of them is app/route_table.cpp; tests add those that they need:
//
//   routes::add<ShelfLogic>("/shelf", "Screens/ShelfPage.qml");
//   routes::add("/mine/about", "Screens/AboutPage.qml");        // a page without logic
//
// Unknown names, and those whose page doesn't exist yet, show the error page.
#pragma once

#include "ui/navigation/logic.h"

#include <QString>
#include <QUrl>

#include <functional>
#include <memory>

namespace reader {

struct RoutePage {
    // A QML file as "Module/Type.qml": Ui is src/ui, Screens src/screens, in whatever folder it lies.
    QString view;
    std::function<std::unique_ptr<Logic>()> logic;
};

namespace routes {

// In place of what the name showed before.
void add(const QString& name, RoutePage page);
inline RoutePage page(const QString& view) { return {view, {}}; }
template <typename L> RoutePage page(const QString& view)
{
    return {view, [] { return std::make_unique<L>(); }};
}
inline void add(const QString& name, const QString& view) { add(name, page(view)); }
template <typename L> void add(const QString& name, const QString& view) { add(name, page<L>(view)); }

// The page of a name, which may carry parameters.
const RoutePage& find(const QString& name);
// Whether the name has a page of its own.
bool exists(const QString& name);

QUrl viewUrl(const QString& view);

}

}
