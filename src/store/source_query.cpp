/*
 * Turns the filters, groups and keyword of a source list into one condition with its bound values,
 * followed by an order.
 */
#include "store/source_query.h"

namespace reader::store {

Sql sourceKeyword(const QByteArray& prefix, const QString& keyword)
{
    if (keyword.isEmpty())
        return {};
    const auto text = containing(keyword);
    // One text is bound three times, once for each mark. The OR terms have no brackets of their
    // own: allOf() adds them.
    return Sql(prefix + "name LIKE ? OR " + prefix + "url LIKE ? OR " + prefix + "group LIKE ?", text, text, text);
}

Sql sourceQuery(
    const QByteArray& prefix, const QStringList& filters, const QStringList& groups, const QString& keyword, const Sql& order)
{
    std::vector<Sql> terms;
    if (!keyword.isEmpty())
        terms.push_back(sourceKeyword(prefix, keyword));

    QByteArrayList orders;
    for (const auto& filter : filters) {
        // Must be tested before the plain "sort", which it also begins with. "sort desc:weight"
        // loses 10 characters and gives "weight DESC"; "sort:weight" loses 5 and gives "weight".
        if (filter.startsWith(QLatin1String("sort desc:")))
            orders += filter.mid(10).toUtf8() + " DESC";
        else if (filter.startsWith(QLatin1String("sort")))
            orders += filter.mid(5).toUtf8();
        else if (!filter.isEmpty())
            terms.emplace_back(filter.toUtf8());
    }
    if (!groups.isEmpty())
        terms.emplace_back(prefix + "group IN ?", groups);
    return where(allOf(terms)) + (orders.isEmpty() ? order : orderBy(orders.join(", ")));
}

}
