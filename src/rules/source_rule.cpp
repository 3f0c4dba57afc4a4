#include "rules/source_rule.h"

#include "base/regex.h"
#include "base/string_ext.h"
#include "base/task.h"
#include "rules/analyze_rule.h"
#include "rules/own_text.h"
#include "rules/rule_limits.h"
#include "script/js_engine.h"

namespace reader {

namespace {

enum PartKind { ScriptOrRule = -1, Variable = -2, PlainText = 0 };

bool startsWithAny(const QString& text, std::initializer_list<QStringView> prefixes)
{
    return std::any_of(prefixes.begin(), prefixes.end(), [&text](QStringView prefix) { return text.startsWith(prefix); });
}

// For between quotes, where the text's own escapes count: many pages have their lists as JSON.
QString withinQuotes(const QString& text)
{
    // Whole JSON is read by the script itself.
    if (const auto json = parseJson(text); json && json->is_structured())
        return quotable(text);
    // An escape that may stay, or what ends the quotes. Behind "$" a brace begins a script in a template.
    static const Regex signs(
        uR"((\\(?:u[\da-f]{4}|x[\da-f]{2}|[^ux'"`/\\\n\r\u2028\u2029]))|\\?['"`/\\\n\r\u2028\u2029]|(?:^|(?<=\$))\{)"_qs,
        Regex::IgnoreCase);
    bool isTooLong = false;
    const QString safe = signs.replace(
        text, [](const Regex::Match& match) { return match.hasGroup(1) ? match.text() : quotable(match.text().last(1)); },
        &isTooLong);
    return isTooLong ? quotable(text) : safe;
}

// What a page says, for between these pieces of a script. Outside quotes it is a value, and never code.
QString inScript(const QString& text, const QString& before, const QString& after)
{
    RuleLimits::check();
    // A number is the same in both places.
    static const Regex number(u"^\\d*$"_qs);
    if (number.hasMatch(text))
        return text;
    if (isInQuotes(before, after))
        return withinQuotes(text);
    if (text.trimmed().isEmpty() || (!text.contains(u'"') && parseJson(text)))
        return text;
    // A call's arguments stay several.
    const Json values = tryJsonDecode(u'[' + text + u']');
    return values.is_array() ? literalOf(values).sliced(1).chopped(1) : literalOf(Json(text));
}

// The assignments in "{name: rule, name: rule}".
TextMap readAssignments(const QString& braces)
{
    TextMap result;
    if (const Json map = tryJsonDecode(braces); map.is_object()) {
        for (const auto& [name, rule] : map.items())
            result[QString::fromStdString(name)] = valueText(rule);
        return result;
    }
    if (braces.size() < 3)
        return result;
    for (const QString& item : braces.sliced(1, braces.size() - 2).split(u',')) {
        const QStringList pair = item.split(u':');
        if (pair.size() == 2)
            result[pair[0]] = pair[1];
    }
    return result;
}

}

SourceRule::SourceRule(AnalyzeRule& owner, const QString& text, Mode mode)
    : sourceText(text)
    , rule(text)
    , mode(mode)
    , m_owner(&owner)
{
    initializeRule();
    rule = splitPutRule(rule, putMap);
    splitEvalAndRegex();
}

void SourceRule::initializeRule()
{
    if (mode == Mode::js || mode == Mode::regex)
        return;
    if (rule.startsWith(u"@CSS:"_qs, Qt::CaseInsensitive)) {
        mode = Mode::defaultMode;
    } else if (rule.startsWith(u"@@"_qs)) {
        mode = Mode::defaultMode;
        rule.remove(0, 2);
    } else if (rule.startsWith(u"@XPath:"_qs, Qt::CaseInsensitive)) {
        mode = Mode::xpath;
        rule.remove(0, 7);
    } else if (rule.startsWith(u"@Json:"_qs, Qt::CaseInsensitive)) {
        mode = Mode::json;
        rule.remove(0, 6);
    } else if (startsWithAny(rule, {u"$.", u"$["})) {
        mode = Mode::json;
    } else if (rule.startsWith(u'/')) {
        mode = Mode::xpath;
    } else {
        mode = Mode::defaultMode;
    }
}

QString SourceRule::splitPutRule(const QString& text, TextMap& putMap)
{
    static const Regex assignment(u"@put:(\\{[^}]+?\\})"_qs, Regex::IgnoreCase);
    QString rest = text;
    for (const Regex::Match& match : assignment.matchAll(text)) {
        rest.remove(match.text());
        for (const auto& [name, rule] : readAssignments(match.text(1)))
            putMap[name] = rule;
    }
    return rest;
}

void SourceRule::splitEvalAndRegex()
{
    static const Regex embedded(u"@get:\\{[^}]+\\}|\\{\\{.*?\\}\\}"_qs, Regex::IgnoreCase);
    qsizetype start = 0;
    for (const Regex::Match& match : embedded.matchAll(rule)) {
        splitRegex(rule.sliced(start, match.start() - start));
        start = match.end();
        const QString text = match.text();
        if (text.startsWith(u"@get:"_qs)) {
            parts += text.sliced(6, text.size() - 7);
            partKinds += Variable;
        } else if (text.startsWith(u"{{"_qs)) {
            parts += text.sliced(2, text.size() - 4);
            partKinds += ScriptOrRule;
        } else {
            splitRegex(text);
        }
    }
    splitRegex(rule.sliced(start));
}

// Plain text and the groups it names: "$1". Behind "##" they belong to the replacement.
void SourceRule::splitRegex(const QString& text)
{
    static const Regex group(u"\\$\\d{1,2}"_qs);
    const auto add = [this](const QString& part, int kind) {
        if (part.isEmpty())
            return;
        parts += part;
        partKinds += kind;
    };
    const qsizetype replacementAt = text.indexOf(u"##"_qs);
    qsizetype start = 0;
    for (const Regex::Match& match : group.matchAll(replacementAt < 0 ? text : text.first(replacementAt))) {
        add(text.sliced(start, match.start() - start), PlainText);
        add(match.text(), match.text().sliced(1).toInt());
        start = match.end();
    }
    add(text.sliced(start), PlainText);
}

void SourceRule::makeUpRule(const RuleValue& result, const RuleValue& content)
{
    // A rule without anything to fill in reads the same each time.
    if (m_isFinal)
        return;
    QStringList values(parts.size());
    // Scripts with side effects count on this order.
    for (qsizetype i = parts.size() - 1; i >= 0; --i)
        values[i] = valueOfPart(i, result, content);
    QStringList pieces = {u""_qs};
    for (qsizetype i = 0; i < parts.size(); ++i) {
        // Where there is no such group, "$1" is the rule's own.
        const bool isOwn = partKinds[i] >= 0 && values[i] == parts[i];
        if (mode == Mode::js && !isOwn && pieces.size() == 1)
            values[i] = inScript(values[i], pieces[0], writtenBehind(i));
        const bool isCut = values[i].contains(u"##"_qs) && isWritten(i, values[i]);
        const QStringList cut = isCut ? values[i].split(u"##"_qs) : QStringList(values[i]);
        pieces.last() += cut.first();
        pieces += cut.sliced(1);
    }
    rule = StringExt::trim(pieces[0]);
    replacePattern = pieces.value(1);
    replacement = pieces.value(2);
    m_isFinal = std::all_of(partKinds.begin(), partKinds.end(), [](int kind) { return kind == PlainText; });
}

// The rest of the script, with names in place of what will be filled in.
QString SourceRule::writtenBehind(qsizetype index) const
{
    QString text;
    for (qsizetype i = index + 1; i < parts.size(); ++i)
        text += partKinds[i] < 0 ? u"x"_qs : parts[i];
    return text.section(u"##"_qs, 0, 0);
}

// Only what the source itself writes parts a rule, in a script or a variable too: a page's own text may hold tags such as
// "#a##b#".
bool SourceRule::isWritten(qsizetype index, const QString& value) const
{
    if (partKinds[index] == Variable)
        return m_owner->source() && OwnText::isRule(*m_owner->source(), value);
    return parts[index].contains(u"##"_qs) && !isEmbeddedRule(index);
}

QString SourceRule::valueOfPart(qsizetype index, const RuleValue& result, const RuleValue& content)
{
    const QString part = parts[index];
    switch (const int kind = partKinds[index]) {
    case PlainText:
        return part;
    case Variable:
        return m_owner->get(part);
    case ScriptOrRule: {
        if (isEmbeddedRule(index))
            return m_owner->getStringFromRules({embeddedRule(index)}, content);
        const RuleValue value = m_owner->evalJS(part, result);
        return value.isNone() ? QString() : value.toString();
    }
    default: {
        const RuleValue::List groups = result.isList() ? result.items() : RuleValue::List();
        if (kind >= groups.size())
            return part;
        if (!groups[kind].isText())
            throw Error(u"%1 in \"%2\" names a value that is no text"_qs.arg(part, sourceText));
        return *groups[kind].text();
    }
    }
}

bool SourceRule::isEmbeddedRule(qsizetype index) const
{
    return partKinds[index] == ScriptOrRule && startsWithAny(parts[index], {u"@", u"$.", u"$[", u"//"});
}

std::shared_ptr<SourceRule> SourceRule::embeddedRule(qsizetype index)
{
    auto& known = m_embedded[index];
    if (!known)
        known = std::make_shared<SourceRule>(*m_owner, parts[index]);
    return known;
}

}
