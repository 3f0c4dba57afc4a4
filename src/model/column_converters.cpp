/*
 * Reads JSON columns with a check of their kind, and converts lists of discovery categories to and
 * from such a column.
 */
#include "model/column_converters.h"

#include "base/task.h"
#include "model/discovery_child.h"

namespace reader {

Json detail::columnJson(const QString& text, Json::value_t kind)
{
    auto json = parseJson(text);
    if (!json)
        throw Error(QStringLiteral("no JSON in the column"));
    if (json->type() != kind)
        throw Error(QStringLiteral("JSON of another kind in the column: ") + QLatin1StringView(json->type_name()));
    return std::move(*json);
}

QList<DiscoveryChildPtr> DiscoveryChildConverter::fromSql(const QString& text)
{
    QList<DiscoveryChildPtr> children;
    // An empty column is an empty list; columnJson would throw, as empty text is no JSON.
    if (text.isEmpty())
        return children;
    for (const Json& child : detail::columnJson(text, Json::value_t::array))
        children.append(DiscoveryChild::fromJson(child));
    return children;
}

QString DiscoveryChildConverter::toSql(const QList<DiscoveryChildPtr>& children)
{
    // Starts as an array, so that no children give "[]". A default value would be null, which
    // fromSql refuses.
    Json list = Json::array();
    for (const auto& child : children)
        list.push_back(child->toJson());
    return toText(list);
}

}
