/*
 * Brings a book's fields from an old layout to the present one, in memory only. Values kept in
 * customIntro and in the JSON of readConfig move to fields of their own, and what remains of the
 * JSON is written back.
 */
#include "store/book_old_props.h"

#include "base/json.h"
#include "model/book.h"

namespace reader::BookOldProps {

namespace {

QString textAt(const Json& config, const char* key) { return textOf(at(config, key)).value_or(QString()); }

bool isTrueAt(const Json& config, const char* key)
{
    const auto& value = at(config, key);
    return value.is_boolean() && value.get<bool>();
}

// One object of texts, or the objects of a list merged in order.
Json mergedTexts(const QString& text)
{
    Json merged = Json::object();
    const auto addAll = [&](const Json& object) {
        // Later objects win: a list of {"a":"1"} and {"a":"2"} gives {"a":"2"}. Text that is
        // neither an object nor a list gives an empty object.
        for (const auto& [key, value] : object.items())
            merged[key] = value.is_string() ? value : Json(toText(value));
    };
    const auto json = parseJson(text).value_or(Json());
    if (json.is_object())
        addAll(json);
    if (json.is_array()) {
        for (const auto& entry : json) {
            if (entry.is_object())
                addAll(entry);
        }
    }
    return merged;
}

}

void from0to4(BookFields& book)
{
    // This must run once per book: a second run would overwrite bookSource with the emptied intro.
    book.bookSource = std::exchange(book.customIntro, QString());
    // Has to be read before order is reused for the pin below.
    if (book.order > 0)
        book.shelf = true;

    auto config = parseJson(book.readConfig).value_or(Json());
    if (!config.is_object() || config.empty())
        return;
    book.replaceRuleIds = textAt(config, "replaceRuleIds");
    book.opencc = textAt(config, "opencc");
    book.renamed = isTrueAt(config, "renamed");
    book.order = isTrueAt(config, "pin") ? 1 : 0;
    book.theme = textAt(config, "theme");
    const auto& createTime = at(config, "createTime");
    book.createTime = createTime.is_number_integer() ? createTime.get<qint64>() : 0;
    book.ttsDices = toText(mergedTexts(textAt(config, "ttsDice")));
    book.usedDice = textAt(config, "usedDice");
    // "visited" is dropped without a new place.
    for (const char* key :
        {"replaceRuleIds", "opencc", "renamed", "pin", "visited", "theme", "createTime", "ttsDice", "usedDice"})
        config.erase(key);
    book.readConfig = toText(config);
}

}
