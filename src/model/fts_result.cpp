/*
 * Builds a search result from JSON: a missing key throws, while a value of another kind becomes an
 * empty text or 0.
 */
#include "model/fts_result.h"

namespace reader {

FtsResult FtsResult::fromJson(const Json& json)
{
    const auto text = [&](const char* key) { return textOf(json.at(key)).value_or(QString()); };
    const auto number = [&](const char* key) { return json.at(key).is_number() ? json.at(key).get<qint64>() : 0; };
    return {text("url"), text("book_url"), text("title"), text("pure_title"), text("content"), text("pure_content"),
        number("pos"), number("pure_pos")};
}

}
