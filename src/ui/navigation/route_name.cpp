/*
 * Builds route names out of a path and parameters, and takes them apart again. Keys and values are
 * escaped on the way in, as a bare ?, & or = inside them would be taken for a separator on the way
 * out.
 */
#include "ui/navigation/route_name.h"

#include <QUrl>

namespace reader {

namespace {

QString encoded(const QString& text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); }

QString decoded(QStringView text)
{
    // The plus signs go first: an escaped plus, %2B, is still three characters then and comes out
    // as a plus, not a space.
    return QUrl::fromPercentEncoding(text.toString().replace(QLatin1Char('+'), QLatin1Char(' ')).toUtf8());
}

}

QString RouteName::make(const QString& path, const RouteParameters& parameters)
{
    QString name = path;
    for (const auto& [key, value] : parameters) {
        name += name.contains(QLatin1Char('?')) ? QLatin1Char('&') : QLatin1Char('?');
        name += encoded(key) + QLatin1Char('=') + encoded(value);
    }
    return name;
}

QString RouteName::path(const QString& name) { return name.section(QLatin1Char('?'), 0, 0); }

RouteParameters RouteName::parameters(const QString& name)
{
    RouteParameters result;
    const qsizetype query = name.indexOf(QLatin1Char('?'));
    if (query < 0)
        return result;
    for (const QStringView part : QStringView(name).mid(query + 1).split(QLatin1Char('&'), Qt::SkipEmptyParts)) {
        const qsizetype equals = part.indexOf(QLatin1Char('='));
        // A part without an equals sign becomes a key with a null value.
        result.append({decoded(equals < 0 ? part : part.left(equals)), equals < 0 ? QString() : decoded(part.mid(equals + 1))});
    }
    return result;
}

}
