/*
 * Converts an article between its struct and JSON, using the same keys both ways. Reading is
 * strict, and a wrong kind ends it with an error.
 */
#include "model/article.h"

#include "base/task.h"
#include "model/json_fields.h"

namespace reader {

namespace {

// The page script counts in reals.
qint64 truncated(const Json& number)
{
    // Null counts as length 0, whereas a text such as "12" throws.
    if (number.is_null())
        return 0;
    if (!number.is_number())
        throw Error(QStringLiteral("\"length\" holds no number"));
    // 12.7 becomes 12. The clamp comes first because converting a real outside the range of
    // `qint64`, about 9.22e18 either way, is undefined.
    return qint64(std::clamp(number.get<double>(), -9e18, 9e18));
}

}

Article Article::fromJson(const Json& map)
{
    const auto text = [&](const char* key) { return jsonFields::text(map, key); };
    jsonFields::object(map);
    return {
        .title = text("title"),
        .byline = text("byline"),
        .dir = text("dir"),
        .lang = text("lang"),
        .content = text("content"),
        .textContent = text("textContent"),
        .length = truncated(at(map, "length")),
        .excerpt = text("excerpt"),
        .siteName = text("siteName"),
    };
}

Json Article::toJson() const
{
    return {{"title", title}, {"byline", byline}, {"dir", dir}, {"lang", lang}, {"content", content}, {"textContent", textContent},
        {"length", length}, {"excerpt", excerpt}, {"siteName", siteName}};
}

}
