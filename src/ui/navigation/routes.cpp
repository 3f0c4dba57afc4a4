/*
 * Holds the table of pages by path. Lookups cut off the parameters first, so entries have to be
 * added under the bare path.
 */
#include "ui/navigation/routes.h"

#include "ui/navigation/route_name.h"

#include <QHash>

namespace reader {

namespace {
QHash<QString, RoutePage>& pages()
{
    // Made at first use, so pages can be added during static initialisation in any order.
    static QHash<QString, RoutePage> pages;
    return pages;
}
}

void routes::add(const QString& name, RoutePage page) { pages().insert(name, std::move(page)); }

QStringList routes::names()
{
    QStringList names = pages().keys();
    names.sort();
    return names;
}

// The reference may point into the table, where a later add can make it invalid.
const RoutePage& routes::find(const QString& name)
{
    static const RoutePage errorPage {QStringLiteral("Ui/ErrorPage.qml"), {}};
    const auto page = pages().constFind(RouteName::path(name));
    return page == pages().cend() ? errorPage : *page;
}

bool routes::exists(const QString& name) { return pages().contains(RouteName::path(name)); }

QUrl routes::viewUrl(const QString& view) { return QUrl(QStringLiteral("qrc:/qml/Reader/") + view); }

}
