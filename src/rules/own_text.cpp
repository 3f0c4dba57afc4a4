#include "rules/own_text.h"

#include "base/regex.h"
#include "base/string_ext.h"
#include "model/base_source.h"
#include "rules/source_rule.h"

#include <QStringList>

#include <algorithm>

namespace reader {

namespace {

// The rules that read pages. Links come out of them alone, not out of what begins a search or lists categories.
QStringList rulesOf(const BaseSource& source)
{
    QStringList rules;
    const Json fields = source.toJson();
    for (const auto& [name, value] : fields.items()) {
        if (!name.starts_with("rule"))
            continue;
        for (const Json& rule : value.is_object() ? value : Json::array({value}))
            rules += textOf(rule).value_or(QString());
    }
    return rules;
}

QString escaped(QString text, QChar quote)
{
    return text.replace(u'\\', u"\\\\"_qs)
        .replace(u'\n', u"\\n"_qs)
        .replace(u'\r', u"\\r"_qs)
        .replace(u'\t', u"\\t"_qs)
        .replace(quote, u'\\' + QString(quote));
}

// The text with its quotes as a rule may write it: in a script, what holds it may stand in quotes itself.
QStringList quoted(const QString& text)
{
    static const QString quotes = u"\"'`"_qs;
    QStringList spellings;
    for (const QChar quote : quotes) {
        const QString plain = quote + escaped(text, quote) + quote;
        spellings += plain;
        for (const QChar outer : quotes)
            spellings += escaped(plain, outer);
    }
    return spellings;
}

}

bool OwnText::isRule(const BaseSource& source, const QString& text)
{
    return std::ranges::any_of(rulesOf(source), [&, spellings = quoted(text)](const QString& rule) {
        TextMap assigned;
        const bool isWhole = SourceRule::splitPutRule(rule, assigned) == text
            || std::ranges::any_of(assigned, [&](const auto& variable) { return variable.second == text; });
        return isWhole || std::ranges::any_of(spellings, [&](const QString& each) { return rule.contains(each); });
    });
}

bool OwnText::isScript(const BaseSource& source, const QString& address, const QString& script)
{
    static const Regex option(u"(?<![\\w$.])js\\\\*[\"'`]?\\s*:\\s*"_qs);
    const QStringList spellings = quoted(script);
    const auto writes = [&](const QString& rule) {
        return std::ranges::any_of(option.matchAll(rule), [&](const Regex::Match& match) {
            const QStringView value = QStringView(rule).sliced(match.end());
            return std::ranges::any_of(spellings, [&](const QString& each) { return value.startsWith(each); });
        });
    };
    // A link's escapes are decoded before it is read.
    return std::ranges::any_of(address.isEmpty() ? rulesOf(source) : QStringList(address),
        [&](const QString& rule) { return writes(rule) || writes(StringExt::urlDecoded(rule)); });
}

}
