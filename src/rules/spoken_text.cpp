/*
 * Swaps values for single marks and later puts them back, escaped for the place where each stands.
 * A mark's distance from kFirstMark is its value's index in m_values, so a text can be filled only
 * by the object that hid its values. Filling is one pass, and what is put in isn't searched for
 * marks again.
 */
#include "rules/spoken_text.h"

#include "base/json.h"

namespace reader {

namespace {

// Characters for private use: one for each value.
constexpr char16_t kFirstMark = 0xE000;

// Between quotes of any kind, in JSON as in a script.
QString quotable(const QString& value)
{
    QString escaped;
    for (const QChar unit : value) {
        const bool isPlain
            = unit.unicode() > 0x9f ? unit != u'\u2028' && unit != u'\u2029' : unit.isLetterOrNumber() || unit == u' ';
        escaped += isPlain ? QString(unit) : QStringLiteral("\\u%1").arg(unit.unicode(), 4, 16, QLatin1Char('0'));
    }
    return escaped;
}

// 12 or {"a":1} goes in as it is, while hello becomes "hello".
QString asLiteral(const QString& value) { return parseJson(value) ? value : u'"' + quotable(value) + u'"'; }

}

QString SpokenText::hide(const QString& value)
{
    m_values += value;
    return QChar(char16_t(kFirstMark + m_values.size() - 1));
}

std::optional<QString> SpokenText::valueOf(QChar unit) const
{
    // Characters below the first mark give a negative place and remain text.
    const int place = unit.unicode() - kFirstMark;
    return place >= 0 && place < m_values.size() ? std::optional(m_values[place]) : std::nullopt;
}

QString SpokenText::fill(const QString& text, const std::function<QString(const QString&)>& escape) const
{
    QString filled;
    for (const QChar unit : text) {
        const auto value = valueOf(unit);
        filled += value ? escape(*value) : QString(unit);
    }
    return filled;
}

QString SpokenText::plain(const QString& text) const
{
    return fill(text, [](const QString& value) { return value; });
}

QString SpokenText::inAddress(const QString& text, const std::function<QString(const QString&)>& encode) const
{
    return fill(text, [&](const QString& value) { return value.contains(u'%') ? value : encode(value); });
}

QString SpokenText::inXml(const QString& text) const
{
    return fill(text, [](const QString& value) { return value.toHtmlEscaped(); });
}

QString SpokenText::inCode(const QString& text) const { return fillCode(text, true); }
QString SpokenText::outsideQuotes(const QString& text) const { return fillCode(text, false); }

QString SpokenText::fillCode(const QString& text, bool inQuotesToo) const
{
    QString filled;
    // The sign that opened the string, or null outside. Only the same sign closes it: "it's" is
    // one string.
    QChar quote;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar unit = text[i];
        // A mark in quotes that isn't to be filled now falls through and is copied, for filling
        // later.
        if (const auto value = valueOf(unit); value && (quote.isNull() || inQuotesToo)) {
            filled += quote.isNull() ? asLiteral(*value) : quotable(*value);
            continue;
        }
        filled += unit;
        // An escaped quote doesn't end the string, so the character behind a backslash is copied
        // along with it.
        if (unit == u'\\' && !quote.isNull() && i + 1 < text.size())
            filled += text[++i];
        else if (!quote.isNull() ? unit == quote : unit == u'"' || unit == u'\'' || unit == u'`')
            quote = quote.isNull() ? unit : QChar();
    }
    return filled;
}

}
