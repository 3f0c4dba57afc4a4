/*
 * Keeps outside values apart from the syntax around them. hide stores a value and returns one
 * private-use character as its mark; the filling methods copy a text and put the values back,
 * plain or escaped for XML, JSON or a script. A mark is only the value's place in the list, so a
 * text must be filled by the object that hid its values.
 */
#include "rules/given_text.h"

#include "base/json.h"
#include "script/js_engine.h"

namespace reader {

namespace {

// Characters for private use: one for each value.
constexpr char16_t kFirstMark = 0xE000;

// A value such as `12` or `true` goes in as it stands; other words become a literal through
// literalOf.
QString asLiteral(const QString& value)
{
    const auto json = parseJson(value);
    return json && !value.contains(u'"') ? value : literalOf(json.value_or(Json(value)));
}

}

QString GivenText::hide(const QString& value)
{
    m_values += value;
    return QChar(char16_t(kFirstMark + m_values.size() - 1));
}

std::optional<QString> GivenText::valueOf(QChar unit) const
{
    // Private-use characters beyond the stored values are no marks and pass through unchanged.
    const int place = unit.unicode() - kFirstMark;
    return place >= 0 && place < m_values.size() ? std::optional(m_values[place]) : std::nullopt;
}

QString GivenText::fill(const QString& text, const std::function<QString(const QString&)>& escape) const
{
    QString filled;
    for (const QChar unit : text) {
        const auto value = valueOf(unit);
        filled += value ? escape(*value) : QString(unit);
    }
    return filled;
}

QString GivenText::plain(const QString& text) const
{
    return fill(text, [](const QString& value) { return value; });
}

QString GivenText::inXml(const QString& text) const
{
    return fill(text, [](const QString& value) { return value.toHtmlEscaped(); });
}

QString GivenText::inJson(const QString& text) const { return fillJson(text, true); }
QString GivenText::outsideQuotes(const QString& text) const { return fillJson(text, false); }

QString GivenText::inScript(const QString& code) const
{
    // The code behind a mark may hold further marks; each is read as a name `x` while the quotes
    // are judged.
    const auto nameFor = [](const QString&) { return u"x"_qs; };
    QString filled;
    for (qsizetype i = 0; i < code.size(); ++i) {
        const auto value = valueOf(code[i]);
        if (!value)
            filled += code[i];
        else
            filled += isInQuotes(filled, fill(code.sliced(i + 1), nameFor)) ? quotable(*value) : asLiteral(*value);
    }
    return filled;
}

QString GivenText::fillJson(const QString& text, bool inQuotesToo) const
{
    QString filled;
    QChar quote;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar unit = text[i];
        // A filled value skips the quote tracking below, so a quote inside it ends no string.
        if (const auto value = valueOf(unit); value && (quote.isNull() || inQuotesToo)) {
            filled += quote.isNull() ? asLiteral(*value) : quotable(*value);
            continue;
        }
        filled += unit;
        if (unit == u'\\' && !quote.isNull() && i + 1 < text.size())
            filled += text[++i];
        else if (!quote.isNull() ? unit == quote : unit == u'"' || unit == u'\'' || unit == u'`')
            quote = quote.isNull() ? unit : QChar();
    }
    return filled;
}

}
