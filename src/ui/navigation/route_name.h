// Route names carry their parameters as an encoded query: "/web?url=http%3A%2F%2Fa.b%2F%3Fq%3D1&title=a%20b".
#pragma once

#include <QList>
#include <QString>

#include <optional>
#include <utility>

namespace reader {

// In the order in which they were given.
using RouteParameters = QList<std::pair<QString, QString>>;

namespace RouteName {

QString make(const QString& path, const RouteParameters& parameters);
// The name without its parameters.
QString path(const QString& name);
RouteParameters parameters(const QString& name);

}

}
