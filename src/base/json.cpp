/*
 * Reads JSON text into a tree, writes it back, and offers small helpers to look into values.
 * Reading goes through the library's event parser, whose events fill the tree in TreeBuilder; an
 * event that returns false ends the parse, and the half-built tree is dropped. Text that fails is
 * tried once more after its broken surrogate escapes are mended, so good text costs a single pass.
 */
#include "base/json.h"

#include <cmath>
#include <unordered_map>

namespace reader {

namespace {

// Builds the tree. The library's own builder would run out of stack when it writes a tree that is too deep, and looks
// through all earlier keys for each key of an object.
class TreeBuilder {
public:
    explicit TreeBuilder(Json& root) : m_place(&root) { }

    bool null() { return put(Json()); }
    bool boolean(bool value) { return put(Json(value)); }
    bool number_integer(std::int64_t value) { return put(Json(value)); }
    bool number_unsigned(std::uint64_t value) { return put(Json(value)); }
    bool number_float(double value, const std::string&) { return put(Json(value)); }
    bool string(std::string& value) { return put(Json(std::move(value))); }
    bool binary(Json::binary_t&) { return false; }

    bool start_object(std::size_t) { return open(Json::object()); }
    bool start_array(std::size_t) { return open(Json::array()); }
    bool end_object() { return close(); }
    bool end_array() { return close(); }
    bool parse_error(std::size_t, const std::string&, const std::exception&) { return false; }

    bool key(const std::string& key)
    {
        // The returned place must stay valid until the value arrives. It does, because an object
        // gets no further entry before the value of its last key is complete. A repeated key gives
        // the place of the earlier entry, so the last value wins and keeps the first one's
        // position.
        Open& open = m_open.back();
        auto& entries = open.container->get_ref<Json::object_t&>();
        if (entries.size() < kFewKeys) {
            m_place = &entries[key];
            return true;
        }
        // Filled once, when the object has 64 entries: they get the positions 0 to 63, and the
        // next new key gets 64, the index at which emplace_back puts it.
        if (open.positions.empty()) {
            for (const auto& entry : entries)
                open.positions.emplace(entry.first, open.positions.size());
        }
        const auto [known, isNew] = open.positions.try_emplace(key, entries.size());
        m_place = isNew ? &entries.emplace_back(key, Json()).second : &(entries.begin() + known->second)->second;
        return true;
    }

private:
    static constexpr std::size_t kFewKeys = 64;
    struct Open {
        Json* container;
        std::unordered_map<std::string, std::size_t> positions; // of its keys, once there are many
    };

    bool put(Json value)
    {
        // An array makes room for its value here; elsewhere key() or the constructor has set the
        // place.
        if (!m_open.empty() && m_open.back().container->is_array())
            m_place = &m_open.back().container->emplace_back();
        *m_place = std::move(value);
        return true;
    }
    bool open(Json container)
    {
        // The container must be in the tree before its address is noted. That address holds while
        // it is open, since its parent can't grow until it is closed.
        put(std::move(container));
        m_open.push_back({m_place, {}});
        // The 512th level is still accepted, the 513th ends the parse.
        return m_open.size() <= kJsonMaxDepth;
    }
    bool close()
    {
        m_open.pop_back();
        return true;
    }

    std::vector<Open> m_open;
    Json* m_place; // of the next value, unless it goes into an array
};

std::optional<Json> parse(const char* begin, const char* end)
{
    Json root;
    TreeBuilder builder(root);
    if (!Json::sax_parse(begin, end, &builder))
        return std::nullopt;
    return root;
}

// The value of the four hexadecimal digits of an escape at `index`, or -1 when there is none.
int escapedUnit(const QByteArray& text, qsizetype index)
{
    if (index + 6 > text.size() || text[index] != '\\' || text[index + 1] != 'u')
        return -1;
    bool ok = false;
    const int unit = text.mid(index + 2, 4).toInt(&ok, 16);
    return ok ? unit : -1;
}

// Writes U+FFFD for each escaped surrogate without its partner. False when there was none.
bool mendSurrogates(QByteArray& text)
{
    bool mended = false;
    for (qsizetype i = 0; (i = text.indexOf('\\', i)) >= 0;) {
        const int unit = escapedUnit(text, i);
        if (unit < 0) {
            // Skips the backslash with the character it escapes, so that in an escaped backslash
            // followed by "ud800" the second backslash isn't taken for the start of an escape.
            i += 2;
        } else if (QChar::isHighSurrogate(unit) && QChar::isLowSurrogate(std::max(escapedUnit(text, i + 6), 0))) {
            i += 12;
        } else {
            if (QChar::isSurrogate(unit)) {
                // The replacement is six bytes long like the escape, so the step below fits both
                // cases.
                text.replace(i, 6, "\\ufffd");
                mended = true;
            }
            i += 6;
        }
    }
    return mended;
}

}

std::optional<Json> parseJson(const QByteArray& utf8)
{
    if (auto json = parse(utf8.begin(), utf8.end()))
        return json;
    QByteArray text = utf8;
    // When nothing was mended, a second parse would fail in the same way.
    if (!text.contains("\\u") || !mendSurrogates(text))
        return std::nullopt;
    return parse(text.begin(), text.end());
}

std::optional<Json> parseJson(QStringView text)
{
    // Qt writes "?" for an unpaired surrogate.
    if (!text.isValidUtf16()) {
        // Handles surrogates that stand in the text as they are; those written as escapes are left
        // to the other overload.
        QString mended = text.toString();
        for (qsizetype i = 0; i < mended.size(); ++i) {
            if (mended[i].isHighSurrogate() && i + 1 < mended.size() && mended[i + 1].isLowSurrogate())
                ++i;
            else if (mended[i].isSurrogate())
                mended[i] = QChar::ReplacementCharacter;
        }
        return parseJson(mended.toUtf8());
    }
    return parseJson(text.toUtf8());
}

QByteArray toUtf8(const Json& json, int indent)
{
    // With the replacing handler, invalid UTF-8 in a string becomes U+FFFD, where the library's
    // default would throw. Letters outside ASCII are written as they are.
    return QByteArray::fromStdString(json.dump(indent, ' ', false, Json::error_handler_t::replace));
}

QString toText(const Json& json, int indent) { return QString::fromUtf8(toUtf8(json, indent)); }

const Json& at(const Json& json, const char* key)
{
    // Shared by all failed lookups, so a reference can be returned. On success the reference
    // points into `json`, which must outlive it.
    static const Json null;
    if (!json.is_object())
        return null;
    const auto entry = json.find(key);
    return entry == json.end() ? null : *entry;
}

std::optional<QString> textOf(const Json& json)
{
    if (!json.is_string())
        return std::nullopt;
    return QString::fromStdString(json.get_ref<const std::string&>());
}

QString scriptNumber(double number)
{
    if (std::isnan(number))
        return QStringLiteral("NaN");
    if (std::isinf(number))
        return number > 0 ? QStringLiteral("Infinity") : QStringLiteral("-Infinity");
    // Catches negative zero too, which scripts also write without its sign.
    if (number == 0)
        return QStringLiteral("0");
    const double size = std::fabs(number);
    if (size >= 1e21 || size < 1e-6) {
        // 1e-07 in C is 1e-7 in scripts.
        QString text = QString::number(number, 'e', QLocale::FloatingPointShortest);
        // The index just after the exponent's sign. In "1e-07" it is 3, where the zero is removed,
        // giving "1e-7"; the loop leaves at least one digit.
        const qsizetype digits = text.indexOf('e') + 2;
        while (text.size() > digits + 1 && text[digits] == '0')
            text.remove(digits, 1);
        return text;
    }
    return QString::number(number, 'f', QLocale::FloatingPointShortest);
}

}
