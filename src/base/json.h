// JSON values that keep the order of their keys, 64-bit integers, and 1.0 apart from 1.
#pragma once

#include <QString>
#include <QStringView>

#include <nlohmann/json.hpp>

#include <optional>

// Build values with Json(x): braces make a list.
namespace nlohmann {
template <> struct adl_serializer<QString> {
    template <typename J> static void to_json(J& json, const QString& text) { json = text.toStdString(); }
    template <typename J> static void from_json(const J& json, QString& text)
    {
        text = QString::fromStdString(json.template get_ref<const std::string&>());
    }
};
}

namespace reader {

using Json = nlohmann::ordered_json;

// Nested deeper than this, a text is refused.
inline constexpr int kJsonMaxDepth = 512;

// None when the text is no JSON. Unpaired surrogates become U+FFFD instead of spoiling the whole text.
std::optional<Json> parseJson(QStringView text);
std::optional<Json> parseJson(const QByteArray& utf8);

// Compact with `indent` -1, else one entry a line.
QString toText(const Json& json, int indent = -1);
QByteArray toUtf8(const Json& json, int indent = -1);

// The value of a key, or null when it is absent or `json` is no object.
const Json& at(const Json& json, const char* key);

// A text value, or none for every other kind.
std::optional<QString> textOf(const Json& json);

// Whole numbers as JavaScript writes them (1700000000000, never 1.7e+12), others in their shortest form.
QString scriptNumber(double number);

}
