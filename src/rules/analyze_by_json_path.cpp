/*
 * Evaluates rules against one JSON tree, which parse makes when the object is built. getString,
 * getStringList and getList split a combined rule and call themselves for each piece; a single
 * piece is completed to a path and run by read, unless, in the two that give texts, embedded
 * expressions have already filled it in. getObject takes its rule as one path, without splitting.
 * The values found point into the shared tree instead of copying it.
 */
#include "rules/analyze_by_json_path.h"

#include "base/fault_notes.h"
#include "base/rule_text.h"
#include "base/task.h"
#include "rules/combined.h"
#include "rules/json_path.h"
#include "rules/rule_analyzer.h"
#include "rules/rule_limits.h"
#include "script/js_engine.h"

#include <QDebug>

#include <functional>

namespace reader {

namespace {

// Expressions embedded in expressions. A rule may hold text that came from a page.
constexpr int kMostNested = 20;

void printFailure(const char* operation, const QString& rule, const Error& error)
{
    // One arg call fills in all three texts, so a "%2" inside the rule is left as it is.
    qWarning().noquote() << u"AnalyzeByJSonPath %1: rule: %2, error: %3"_qs.arg(
        QString::fromLatin1(operation), rule, error.message());
}

// Elements and pages hold no JSON, and trying costs a script run.
bool isMarkup(const RuleValue& value)
{
    // Blank text counts as markup too, and a list is judged by its first item.
    if (const QString* text = value.text()) {
        const auto first = std::find_if(text->begin(), text->end(), [](QChar c) { return !c.isSpace(); });
        return first == text->end() || *first == u'<';
    }
    const RuleValue::List items = value.json() ? RuleValue::List() : value.items();
    return value.element() || value.xmlNode() || (!items.isEmpty() && isMarkup(items.first()));
}

}

// The result is never null: what can't be used becomes an empty object, which hasNothingFor
// recognises, so that the getters return before running a path.
std::shared_ptr<const Json> AnalyzeByJSonPath::parse(const RuleValue& value)
{
    // Lists too: their text form leaves out the quotes and can't be read again.
    if (value.json() && value.json()->is_structured())
        return value.sharedJson();
    static const auto nothing = std::make_shared<const Json>(Json::object());
    if (isMarkup(value))
        return nothing;
    // What is no JSON may be a script, for each item of a list.
    RuleLimits::check();
    Json decoded = tryJsonDecode(value.toString());
    // A bare number or string, such as the text "12", has nothing a path could lead into and
    // counts as nothing.
    return decoded.is_structured() ? std::make_shared<const Json>(std::move(decoded)) : nothing;
}

QString AnalyzeByJSonPath::completeRule(const QString& rule)
{
    // "$.a" stays, ".a" and "a" become "$.a", and "[0]" becomes "$[0]".
    if (rule.startsWith(u'$'))
        return rule;
    return rule.startsWith(u'.') || rule.startsWith(u'[') ? u'$' + rule : u"$."_qs + rule;
}

RuleValue::List AnalyzeByJSonPath::read(const QString& expression) const
{
    RuleValue::List values;
    // Each value points at its match but shares ownership of the whole tree, so it stays usable
    // after this object is gone.
    for (const Json* match : JsonPath::of(expression)->select(*m_root))
        values += RuleValue::share({m_root, match});
    return values;
}

QStringList AnalyzeByJSonPath::textsOf(const RuleValue::List& values)
{
    QStringList texts;
    // A missing value becomes an empty text, so the texts keep the positions of the values.
    for (const RuleValue& value : values)
        texts += value.isNone() ? u""_qs : RuleLimits::foundText(value.toString());
    return texts;
}

// The rule with the values of the expressions embedded in it; empty when it holds none.
QString AnalyzeByJSonPath::innerRule(RuleAnalyzer& analyzer, int depth) const
{
    // Splitting has moved the analyzer's position; the search for embedded expressions has to
    // start at the beginning again.
    analyzer.reSetPos();
    return analyzer.innerRule([this, depth](const QString& inner) {
        // The outer rule has depth 0. Expressions down to depth 20 are evaluated; one embedded
        // deeper gives an empty text, which ends the recursion.
        return depth < kMostNested ? getString(inner, depth + 1).value_or(QString()) : QString();
    });
}

// Gives nullopt when the rule or the tree is empty, and an empty text when the rule was tried
// without success. If a is empty, b is "x" and c is "y", "a||b||c" gives "x" and "a&&b&&c" gives
// "x" and "y" on two lines.
std::optional<QString> AnalyzeByJSonPath::getString(const QString& rule, int depth) const
{
    if (hasNothingFor(rule))
        return std::nullopt;
    RuleAnalyzer analyzer(rule, true);
    const QStringList pieces = analyzer.splitRule({u"&&"_qs, u"||"_qs});
    if (pieces.size() > 1) {
        QStringList texts;
        for (const QString& piece : pieces) {
            const QString text = getString(piece, depth).value_or(QString());
            if (text.isEmpty())
                continue;
            texts += text;
            if (analyzer.separator() == u"||"_qs)
                break;
        }
        return texts.join(u'\n');
    }

    const QString filledIn = innerRule(analyzer, depth);
    // The filled-in text is the result and isn't run as a path: "/book/{$.id}" with the id 7 gives
    // "/book/7".
    if (!filledIn.isEmpty())
        return filledIn;
    if (!StringExtensions::maybeJsonPath(rule))
        return u""_qs;
    try {
        RuleValue::List values = read(completeRule(rule));
        // If the first match is a map, all matches are given together as JSON text, nulls
        // included.
        if (!values.isEmpty() && values.first().isMap())
            return toText(RuleValue(values).toJson());
        // What sites give as null, such as the address behind their last page, is no text.
        values.removeIf(std::mem_fn(&RuleValue::isNone));
        return textsOf(values).join(u'\n');
    } catch (const Error& error) {
        printFailure("getString", rule, error);
        return u""_qs;
    }
}

QStringList AnalyzeByJSonPath::getStringList(const QString& rule) const
{
    if (hasNothingFor(rule))
        return {};
    RuleAnalyzer analyzer(rule, true);
    const QStringList pieces = analyzer.splitRule({u"&&"_qs, u"||"_qs, u"%%"_qs});
    if (pieces.size() > 1) {
        std::vector<QStringList> lists;
        for (const QString& piece : pieces) {
            const QStringList texts = getStringList(piece);
            const bool isAlternative = analyzer.separator() == u"||"_qs;
            // For "||" a list of nothing but empty texts is a miss, and the next piece is tried.
            // With the other separators it stays, as its places count.
            if (isAlternative ? texts.join(u""_qs).isEmpty() : texts.isEmpty())
                continue;
            lists.push_back(texts);
            RuleLimits::foundList(texts.size());
            if (isAlternative)
                break;
        }
        return combined(lists, analyzer.separator());
    }

    const QString filledIn = innerRule(analyzer, 0);
    // A rule that can't be a path gives a list with one empty text here, not an empty list.
    if (!filledIn.isEmpty() || !StringExtensions::maybeJsonPath(rule))
        return {filledIn};
    try {
        const QString expression = completeRule(rule);
        // If the items have "a", null and "c" as x, "items[*].x" gives "a", "" and "c"; a null at
        // "next" gives an empty list.
        RuleValue::List values = read(expression);
        // In a list null keeps its place: others may be paired with it.
        if (JsonPath::of(expression)->isSingular())
            values.removeIf(std::mem_fn(&RuleValue::isNone));
        return textsOf(values);
    } catch (const Error& error) {
        printFailure("getStringList", rule, error);
        return {};
    }
}

RuleValue::List AnalyzeByJSonPath::getList(const QString& rule) const
{
    if (hasNothingFor(rule))
        return {};
    RuleAnalyzer analyzer(rule, true);
    const QStringList pieces = analyzer.splitRule({u"&&"_qs, u"||"_qs, u"%%"_qs});
    if (pieces.size() > 1) {
        std::vector<RuleValue::List> lists;
        for (const QString& piece : pieces) {
            const RuleValue::List values = getList(piece);
            const bool isAlternative = analyzer.separator() == u"||"_qs;
            // all_of also holds for an empty list, so that is a miss for "||" as well.
            if (isAlternative ? std::ranges::all_of(values, &RuleValue::isNone) : values.isEmpty())
                continue;
            lists.push_back(values);
            RuleLimits::foundList(values.size());
            if (isAlternative)
                break;
        }
        RuleValue::List result = combined(lists, analyzer.separator());
        // Dropped after the lists are combined, because until then the nulls hold the places by
        // which the items are paired.
        if (analyzer.separator() == u"%%"_qs)
            result.removeIf([](const RuleValue& value) { return value.isNone(); });
        return result;
    }

    RuleValue::List values;
    QString expression = completeRule(pieces.first());
    try {
        try {
            values = read(expression);
        } catch (const Error&) {
            // A rule written as "$.[0].name" passes completeRule unchanged. If it fails to parse,
            // it is tried once more as "$[0].name".
            values = read(expression.replace(u"$.["_qs, u"$["_qs));
        }
    } catch (const Error& error) {
        printFailure("getList", rule, error);
        FaultNotes::add(rule + ": " + error.message());
        return {};
    }
    // A single match that is a list is opened: for "data" holding two books the caller gets the
    // two books, not one list.
    return values.size() == 1 && values.first().isList() ? values.first().items() : values;
}

// One map is returned as it is and several are merged into one; no match, or any match that isn't
// a map, gives the list of matches.
RuleValue AnalyzeByJSonPath::getObject(const QString& rule) const
{
    const RuleValue nothing(RuleValue::List {});
    if (hasNothingFor(rule))
        return nothing;
    RuleValue::List values;
    try {
        values = read(completeRule(rule));
    } catch (const Error& error) {
        printFailure("getObject", rule, error);
        return nothing;
    }
    // all_of is true for no values at all, hence the separate test for an empty list below.
    const bool areMaps = std::all_of(values.begin(), values.end(), [](const auto& value) { return value.isMap(); });
    if (values.isEmpty() || !areMaps)
        return values;
    if (values.size() == 1)
        return values.first();
    Json merged = Json::object();
    // Later maps win: {"a":1,"b":2} and {"b":3} give {"a":1,"b":3}.
    for (const RuleValue& value : values)
        merged.update(*value.json());
    return RuleValue(merged);
}

}
