/*
 * Reads single values out of JSON records in two manners. The strict readers take the fallback
 * only for an absent or null key and otherwise throw through `refuse`; the loose ones settle for a
 * fallback, none or false. Both kinds take whole numbers from `integerOf`, but only the loose
 * number readers also parse text.
 */
#include "model/json_fields.h"

#include "base/task.h"

#include <limits>

namespace reader {

namespace {

// `noreturn` lets the strict readers end with this call instead of a return value.
[[noreturn]] void refuse(const char* key, const char* kind)
{
    throw Error(QStringLiteral("\"%1\" holds no %2").arg(QLatin1StringView(key), QLatin1StringView(kind)));
}

std::optional<qint64> integerOf(const Json& json)
{
    if (!json.is_number_integer())
        return std::nullopt;
    // Above 9223372036854775807 the conversion below would wrap to a negative number.
    if (json.is_number_unsigned() && json.get<quint64>() > quint64(std::numeric_limits<qint64>::max()))
        return std::nullopt;
    return json.get<qint64>();
}

// Decimal or with "0x". Leading zeros don't make it octal.
std::optional<qint64> parseNumber(const QString& text)
{
    const QString number = text.trimmed();
    const qsizetype digits = number.startsWith('-') || number.startsWith('+') ? 1 : 0;
    // The prefix is looked for behind the sign, so "-0x1F" is read in base 16 and gives -31.
    const bool isHex = QStringView(number).mid(digits).startsWith(u"0x", Qt::CaseInsensitive);
    bool ok = false;
    const qint64 value = number.toLongLong(&ok, isHex ? 16 : 10);
    // Empty text, trailing letters as in "12a" and values beyond 64 bits give none.
    return ok ? std::optional(value) : std::nullopt;
}

}

const Json& jsonFields::object(const Json& json)
{
    if (!json.is_object())
        throw Error(QStringLiteral("no JSON object"));
    return json;
}

QString jsonFields::text(const Json& map, const char* key, const QString& fallback)
{
    const Json& value = at(map, key);
    if (value.is_null())
        return fallback;
    if (const auto text = textOf(value))
        return *text;
    refuse(key, "text");
}

std::optional<qint64> jsonFields::wholeNumber(const Json& value)
{
    const auto text = textOf(value);
    return text ? parseNumber(*text) : integerOf(value);
}

qint64 jsonFields::looseNumber(const Json& map, const char* key, qint64 fallback)
{
    return wholeNumber(at(map, key)).value_or(fallback);
}

bool jsonFields::looseFlag(const Json& map, const char* key)
{
    const Json& value = at(map, key);
    // The number is compared by value, so 1.0 counts too, while 2 and the text "1" give false.
    return value.is_boolean() ? value.get<bool>() : value.is_number() && value == 1;
}

qint64 jsonFields::number(const Json& map, const char* key, qint64 fallback)
{
    const Json& value = at(map, key);
    if (value.is_null())
        return fallback;
    if (const auto number = integerOf(value))
        return *number;
    refuse(key, "whole number");
}

bool jsonFields::flag(const Json& map, const char* key, bool fallback)
{
    const Json& value = at(map, key);
    if (value.is_null())
        return fallback;
    if (value.is_boolean())
        return value.get<bool>();
    refuse(key, "truth value");
}

}
