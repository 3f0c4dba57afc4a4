// Which page a route name shows. Each library lists its own in its pages.cpp, a line for each:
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
    // Asked when the user presses what leads there. It says itself why not.
    bool (*mayOpen)() = nullptr;
};

namespace routes {

// In place of what the name showed before.
void add(const QString& name, RoutePage page);
inline void add(const QString& name, const QString& view) { add(name, RoutePage {view, {}}); }
template <typename L> void add(const QString& name, const QString& view, bool (*mayOpen)() = nullptr)
{
    add(name, RoutePage {view, [] { return std::make_unique<L>(); }, mayOpen});
}

// All that were added, in order.
QStringList names();

// The page of a name, which may carry parameters.
const RoutePage& find(const QString& name);
// Whether the name has a page of its own.
bool exists(const QString& name);

QUrl viewUrl(const QString& view);

}

}
