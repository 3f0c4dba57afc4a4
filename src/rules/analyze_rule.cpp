// Cuts rules into pieces, chooses the evaluator for each, and combines what they give. What connects a rule to the
// world outside its content is in analyze_rule_environment.cpp.
#include "rules/analyze_rule.h"

#include "base/fault_notes.h"
#include "base/rule_text.h"
#include "base/string_ext.h"
#include "base/task.h"
#include "rules/analyze_by_json_path.h"
#include "rules/analyze_by_jsoup.h"
#include "rules/analyze_by_regex.h"
#include "rules/analyze_by_xpath.h"
#include "rules/rule_analyzer.h"
#include "rules/rule_limits.h"
#include "script/js_engine.h"

#include <QDebug>

namespace reader {

namespace {

RuleValue listOf(const QStringList& texts) { return RuleValue::List(texts.begin(), texts.end()); }

// Wrapped as XmlNode so that a later XPath rule recognises the items as hits and starts from them.
RuleValue listOf(const AnalyzeByXPath::Nodes& nodes)
{
    RuleValue::List items;
    for (const HtmlNode& node : nodes)
        items += XmlNode {node};
    return items;
}

QString textOrEmpty(const RuleValue& value) { return value.isNone() ? QString(u""_qs) : value.toString(); }

// Empty parts are dropped, so a trailing "&&" adds no expression. A rule without expressions
// selects nothing, since the regex functions check for an empty list.
QStringList expressionsOf(const QString& rule) { return rule.split(u"&&"_qs, Qt::SkipEmptyParts); }

// A list is judged by its first item alone.
bool isElements(const RuleValue& value)
{
    return value.element() || value.xmlNode()
        || (!value.json() && value.isList() && !value.isEmpty() && isElements(value.items().first()));
}

// Whether an element rule that found nothing is tried as JSONPath. Elements hold no JSON.
bool isJsonRetry(const SourceRule& piece, const RuleValue& value)
{
    if (piece.mode != Mode::defaultMode || isElements(value))
        return false;
    // Only what stands before a script is searched for "@", since that sign joins the steps of an
    // element rule and is also part of "@js" itself. A selector with steps, like "a@text", is
    // therefore not retried.
    const qsizetype script = piece.rule.indexOf(u"@js"_qs, 0, Qt::CaseInsensitive);
    const QString selector = script < 0 ? piece.rule : piece.rule.first(script);
    return !selector.contains(u'@') && StringExtensions::maybeJsonPath(piece.rule);
}

// Whether the rule names an entry of a JSON item, or is a text put together from several parts. A script is neither.
bool isEntry(const RuleValue& subject, const SourceRules& pieces) { return subject.isMap() && pieces.front()->mode != Mode::js; }

// What was filled into a rule may hold brackets of its own. It is a text then, and selects nothing.
template <typename Select> RuleValue selected(const SourceRule& piece, Select select)
{
    try {
        return select();
    } catch (const UnbalancedError&) {
        if (!piece.isFilledIn())
            throw;
        return {};
    }
}

// A rule's own text is no result.
bool isFromRule(const RuleValue& value, const SourceRule& piece)
{
    // Lists and elements have no text of their own here, so they never count as coming from the
    // rule. An empty text does, because every text contains the empty one; callers rely on this to
    // turn empty results into none. The limit is checked by division, which can't overflow: a text
    // of 1,000 letters is looked for only in a source shorter than 200,000. The check for an empty
    // text comes first, as it would divide by zero.
    const QString* text = value.text();
    // A long text of one letter is looked for at each place anew: no honest rule is that long.
    constexpr qsizetype kMostSteps = 200'000'000;
    return text && (text->isEmpty() || piece.sourceText.size() < kMostSteps / text->size()) && piece.sourceText.contains(*text);
}

}

AnalyzeRule::AnalyzeRule(BaseSource* source, std::shared_ptr<RuleDataInterface> ruleData) : m_source(source)
{
    state.ruleData = std::move(ruleData);
}

void AnalyzeRule::setContent(RuleValue content)
{
    // A whole new subject is assigned, so the evaluators built for the previous content go with
    // it. None becomes an empty text.
    state.content = {.value = content.isNone() ? RuleValue(QString(u""_qs)) : std::move(content)};
    state.item = {};
}

SourceRules AnalyzeRule::splitSourceRule(const QString& rule, bool regexAllowed)
{
    SourceRules pieces;
    if (rule.isEmpty())
        return pieces;
    qsizetype start = 0;
    // The colon makes all plain pieces of the rule regular expressions, while scripts stay
    // scripts. The flag lives in the state and not in a local, so it also applies to rules split
    // later with the same state.
    if (regexAllowed && rule.startsWith(u':')) {
        state.isRegex = true;
        start = 1;
    }
    const auto add = [&](const QString& text, Mode mode) { pieces.push_back(std::make_shared<SourceRule>(*this, text, mode)); };
    // Adds what lies between the last script and the given end. Nothing is added when that is
    // empty or blank, as with a script at the very start or two in a row.
    const auto addPlain = [&](qsizetype end) {
        const QString text = end > start ? StringExt::trim(rule.sliced(start, end - start)) : QString();
        if (!text.isEmpty())
            add(text, state.isRegex ? Mode::regex : Mode::defaultMode);
    };
    for (const Regex::Match& script : kJsMatcher().matchAll(rule)) {
        addPlain(script.start());
        // The code of a script is in the second group when that one took part in the match,
        // otherwise in the first.
        add(script.text(script.hasGroup(2) ? 2 : 1), Mode::js);
        start = script.end();
    }
    addPlain(rule.size());
    // A sign for the order of the list, alone before a script.
    if (!pieces.empty() && (pieces.front()->rule == u"-"_qs || pieces.front()->rule == u"+"_qs))
        pieces.erase(pieces.begin());
    return pieces;
}

const SourceRules& AnalyzeRule::splitSourceRuleCacheString(const QString& rule)
{
    static const SourceRules none;
    if (rule.isEmpty())
        return none;
    const auto known = m_ruleCache.find(rule);
    if (known != m_ruleCache.end())
        return known->second;
    // The same piece objects serve all later calls with this rule. The methods that evaluate them
    // run makeUpRule before reading a piece's rule, so that it fits the value at hand.
    SourceRules pieces = splitSourceRule(rule);
    return m_ruleCache.emplace(rule, std::move(pieces)).first->second;
}

// Evaluators are kept for two values: the content, and one other value at a time. A different
// value takes over the second slot and drops the evaluators there, so the returned reference is
// good only until another value is asked for.
RuleSubject& AnalyzeRule::subjectFor(const RuleValue& value)
{
    if (value.isSame(state.content.value))
        return state.content;
    if (!value.isSame(state.item.value))
        state.item = {.value = value};
    return state.item;
}

// The evaluator is handed out as a shared pointer, so one in use lives on when its slot is given
// to another value. The limit check also runs when the evaluator is known already.
std::shared_ptr<const AnalyzeByJSoup> AnalyzeRule::elementsOf(const RuleValue& value)
{
    auto& evaluator = subjectFor(value).elements;
    RuleLimits::check();
    if (!evaluator)
        evaluator = std::make_shared<const AnalyzeByJSoup>(AnalyzeByJSoup::parse(value));
    return evaluator;
}

std::shared_ptr<const AnalyzeByXPath> AnalyzeRule::xpathOf(const RuleValue& value)
{
    auto& evaluator = subjectFor(value).xpath;
    if (!evaluator) {
        // A text is parsed once for both syntaxes.
        const HtmlNode page = value.text() ? elementsOf(value)->root() : HtmlNode();
        evaluator = std::make_shared<const AnalyzeByXPath>(value, page);
    }
    return evaluator;
}

std::shared_ptr<const AnalyzeByJSonPath> AnalyzeRule::jsonOf(const RuleValue& value)
{
    auto& evaluator = subjectFor(value).json;
    if (!evaluator)
        evaluator = std::make_shared<const AnalyzeByJSonPath>(value);
    return evaluator;
}

// Runs the pieces one after another, each on the result of the one before, and turns the last
// result into items. The pieces run as written: nothing is filled in or replaced, unlike in
// getElement.
RuleValue::List AnalyzeRule::getElements(const QString& rule)
{
    const SourceRules pieces = splitSourceRule(rule, true);
    if (state.content.value.isNone() || pieces.empty())
        return {};
    RuleValue value = state.content.value;
    for (const auto& piece : pieces)
        value = selectElements(*piece, value);

    if (value.isList()) {
        RuleValue::List items = value.items();
        RuleLimits::foundItems(size_t(items.size()));
        // Sites that found nothing answer with null. As an item it would be read like the whole page.
        items.removeIf([](const RuleValue& item) { return item.isNone(); });
        return items;
    }
    // A single value that is neither a list nor a text, such as one JSON object, gives no items.
    if (!value.text())
        return {};
    const QString text = *value.text();
    if (text.startsWith(u'['))
        return RuleValue(tryJsonDecode(text)).items();
    // A text that is no JSON list may be the inside of one: 1,2 in brackets decodes to two
    // numbers. Bare words such as a,b don't decode and are cut at the commas.
    const RuleValue decoded(tryJsonDecode(u'[' + text + u']'));
    return decoded.isList() ? decoded.items() : listOf(text.split(u',')).items();
}

RuleValue AnalyzeRule::selectElements(const SourceRule& piece, const RuleValue& value)
{
    switch (piece.mode) {
    case Mode::regex: {
        RuleValue::List items;
        // Each match becomes one item, which is itself the list of its groups.
        for (const QStringList& groups : AnalyzeByRegex::getElements(textOrEmpty(value), expressionsOf(piece.rule)))
            items += listOf(groups);
        return items;
    }
    case Mode::js:
        return evalJS(piece.rule, value);
    case Mode::json:
        return jsonOf(value)->getList(piece.rule);
    case Mode::xpath: {
        const auto nodes = xpathOf(value)->getElements(piece.rule);
        return nodes ? listOf(*nodes) : RuleValue();
    }
    case Mode::defaultMode:
        break;
    }
    RuleValue::List elements;
    QStringList faults;
    {
        const FaultNotes notes;
        elements = elementsOf(value)->getElements(piece.rule);
        // Copied before the notes go out of scope. What the selector complained about is held back
        // until it is known whether the JSONPath retry finds something.
        faults = notes.texts();
    }
    if (elements.isEmpty() && isJsonRetry(piece, value)) {
        // Most selectors are no JSONPath, and the other way round.
        const FaultNotes unsaid;
        try {
            elements = jsonOf(value)->getList(piece.rule);
        } catch (const Error& error) {
            qWarning().noquote() << u"getElements: "_qs + error.message();
        }
    }
    // Passed on only when both attempts came back empty; otherwise the complaints would describe a
    // rule that worked.
    if (elements.isEmpty())
        std::ranges::for_each(faults, &FaultNotes::add);
    return elements;
}

RuleValue AnalyzeRule::getElement(const QString& rule)
{
    const SourceRules pieces = splitSourceRule(rule, true);
    if (state.content.value.isNone() || pieces.empty())
        return {};
    RuleValue value = state.content.value;
    for (const auto& piece : pieces) {
        // Both steps see the value as the piece before left it, and both come before piece->rule
        // is read.
        putRule(piece->putMap, value);
        piece->makeUpRule(value, value);
        value = selected(*piece, [&] { return selectElement(*piece, value); });
        // A replacement works on text, so a list of elements turns into one text here and reaches
        // the next piece as such.
        if (!piece->replacePattern.isEmpty() && !value.isNone())
            value = replaceRegex(value.toString(), *piece);
    }
    return value;
}

// Differs from selectElements in three ways: a regular expression gives the groups of its first
// match as one flat list, JSON gives an object instead of a list, and an element rule that finds
// nothing is not retried as JSONPath.
RuleValue AnalyzeRule::selectElement(const SourceRule& piece, const RuleValue& value)
{
    switch (piece.mode) {
    case Mode::regex: {
        const auto groups = AnalyzeByRegex::getElement(textOrEmpty(value), expressionsOf(piece.rule));
        return groups ? listOf(*groups) : RuleValue();
    }
    case Mode::js:
        return evalJS(piece.rule, value);
    case Mode::json:
        return jsonOf(value)->getObject(piece.rule);
    case Mode::xpath: {
        const auto nodes = xpathOf(value)->getElements(piece.rule);
        return nodes ? listOf(*nodes) : RuleValue();
    }
    case Mode::defaultMode:
        break;
    }
    return elementsOf(value)->getElements(piece.rule);
}

QString AnalyzeRule::getString(const QString& rule, const RuleValue& mContent, bool isUrl, bool unescape)
{
    if (rule.isEmpty())
        return u""_qs;
    const QString text = StringExt::trim(getStringFromRules(splitSourceRuleCacheString(rule), mContent, isUrl, unescape));
    // isFromRule judges single pieces; this compares the finished, trimmed text with the whole
    // rule.
    return text == rule ? QString(u""_qs) : text;
}

QString AnalyzeRule::getStringFromRules(const SourceRules& pieces, const RuleValue& mContent, bool isUrl, bool unescape)
{
    // A value given by the caller takes precedence over the content set before.
    const RuleValue subject = mContent.isNone() ? state.content.value : mContent;
    RuleValue value;
    if (!subject.isNone() && !pieces.empty()) {
        // With a map the first piece is tried as a key. For a map with the key "name", the rule
        // "name" gives that entry, and any further pieces are not run. Only when this gives
        // nothing does the whole chain run on the map.
        if (isEntry(subject, pieces))
            value = readEntry(*pieces.front(), subject);
        if (value.isNone())
            value = evaluateChain(pieces, subject, mContent, isUrl);
    }
    QString text = textOrEmpty(value);
    // Entities are resolved before the address is completed: "?a=1&amp;b=2" has to become
    // "?a=1&b=2" first.
    if (unescape && text.contains(u'&'))
        text = unescapeHtml(text);
    return isUrl ? absoluteUrl(text) : text;
}

RuleValue AnalyzeRule::readEntry(SourceRule& piece, const RuleValue& map)
{
    RuleValue value = assembledOrEntry(piece, map);
    if (value.isNone())
        return value;
    value = replaceRegex(value.toString(), piece);
    // None sends the caller on to the chain. An empty entry ends up here too, as an empty text
    // counts as coming from the rule.
    return isFromRule(value, piece) ? RuleValue() : value;
}

RuleValue AnalyzeRule::assembledOrEntry(SourceRule& piece, const RuleValue& map)
{
    putRule(piece.putMap, map);
    piece.makeUpRule(map, map);
    // makeUpRule has to come first, as the finished rule serves as the key. With two or more parts
    // it is no key but already the result.
    return piece.parts.size() < 2 ? map.entry(piece.rule) : RuleValue(piece.rule);
}

// Passes a running value from piece to piece. A piece that yields only its own text sets it to
// none, but the loop goes on, so a later script still runs. The subject is kept to tell whether a
// piece is still working on the original value.
RuleValue AnalyzeRule::evaluateChain(const SourceRules& pieces, const RuleValue& subject, const RuleValue& mContent, bool isUrl)
{
    RuleValue running = subject;
    for (const auto& shared : pieces) {
        SourceRule& piece = *shared;
        putRule(piece.putMap, running);
        piece.makeUpRule(running, running);

        RuleValue value = running;
        bool isOwnText = false;
        // One that finds no address has none to give.
        bool findsNothing = isUrl || running.isSame(subject);
        // A piece with nothing but a replacement selects nothing and works on the running value
        // directly.
        if (!piece.rule.isEmpty() || piece.replacePattern.isEmpty()) {
            value = selected(piece, [&] { return readString(piece, running, isUrl); });
            // A script that fails, or looks for an author and finds none.
            if (piece.mode == Mode::js && value.isNone()) {
                // The chain goes on with what the script was given, and the flag makes sure that
                // this is not mistaken for a result if it is a page's markup.
                value = running;
                findsNothing = true;
            }
            // An empty answer of a script stays empty: its code is no text for readers.
            isOwnText = value.isEmpty() && piece.mode != Mode::js;
        }
        if (!value.isNone() && !piece.replacePattern.isEmpty() && value.text() && mContent.text() && value.isSame(mContent))
            isOwnText = true;
        if (isOwnText) {
            // A rule with something filled in may be a finished text instead of a selector. Made
            // up as "Book 7", it does not occur in its source and is kept as the result; a rule
            // that still occurs there is dropped.
            value = piece.rule;
            // Dropped before the replacement could make it look like a result.
            if (isFromRule(value, piece)) {
                running = {};
                continue;
            }
        }
        if (!value.isNone() && !piece.replacePattern.isEmpty())
            value = replaceRegex(value.toString(), piece);
        // A piece that finds nothing must not pass a page's markup on. What was selected may stay as it is: a script that takes
        // adverts out finds none in most chapters.
        if (findsNothing && value.text() && value.isSame(running) && kHtmlMatcher().hasMatch(*value.text()))
            value = QString(u""_qs);
        // The empty text put in place of unwanted markup becomes none here, since isFromRule holds
        // for an empty text.
        running = isFromRule(value, piece) ? RuleValue() : value;
    }
    return running;
}

RuleValue AnalyzeRule::readString(const SourceRule& piece, const RuleValue& value, bool isUrl)
{
    const auto orNone = [](const std::optional<QString>& text) { return text ? RuleValue(*text) : RuleValue(); };
    switch (piece.mode) {
    case Mode::js:
        return evalJS(piece.rule, value);
    case Mode::json:
        return orNone(jsonOf(value)->getString(piece.rule));
    case Mode::xpath:
        return orNone(xpathOf(value)->getString(piece.rule));
    case Mode::regex:
        // Regular expressions select only in element rules. Here the rule stands for itself, and
        // evaluateChain drops it when it occurs in its source.
        return piece.rule;
    case Mode::defaultMode:
        break;
    }
    const QStringList texts = elementsOf(value)->getStringList(piece.rule);
    // An address can be only one text, so the first is taken, or an empty one if there is none.
    // Otherwise the texts become lines.
    const QString text = isUrl ? texts.value(0) : texts.join(u'\n');
    if (!text.isEmpty() || !isJsonRetry(piece, value))
        return text;
    try {
        return orNone(jsonOf(value)->getString(piece.rule));
    } catch (const Error& error) {
        // A failed retry is logged and not thrown, because the rule was an element rule first and
        // may be no JSONPath at all. The answer is then the empty text the selector gave.
        qWarning().noquote() << u"getStringFromRules: "_qs + error.message();
        return text;
    }
}

QStringList AnalyzeRule::getStringList(const QString& rule) { return getStringListFromRules(splitSourceRuleCacheString(rule)); }

QStringList AnalyzeRule::getStringListFromRules(const SourceRules& pieces)
{
    const RuleValue content = state.content.value;
    if (content.isNone() || pieces.empty())
        return {};
    RuleValue running = content;
    // For a map the first piece decides alone: when it yields nothing, the chain is not tried
    // afterwards as it is in getStringFromRules.
    if (isEntry(content, pieces)) {
        SourceRule& piece = *pieces.front();
        running = replaceInEach(assembledOrEntry(piece, content), piece);
        if (isFromRule(running, piece))
            running = {};
    } else {
        for (const auto& piece : pieces) {
            // Values to be put are read from the whole content at each step, where evaluateChain
            // reads them from the running value.
            putRule(piece->putMap, content);
            piece->makeUpRule(running, content);
            // A piece without a rule leaves the running value as it is for the replacement below.
            if (!piece->rule.isEmpty())
                running = selected(*piece, [&] { return readStringList(*piece, running); });
            running = replaceInEach(running, *piece);
            // This can only drop a text. A list stays even when one of its items repeats the rule.
            if (isFromRule(running, *piece))
                running = {};
        }
    }

    if (running.isNone())
        return {};
    // A script or a replacement may leave one text instead of a list; each of its lines becomes an
    // entry.
    if (running.text())
        return running.text()->split(u'\n');
    if (!running.isList())
        return {running.toString()};
    QStringList texts;
    // Items without a value are left out, so the result may be shorter than the list.
    for (const RuleValue& item : running.items()) {
        if (!item.isNone())
            texts += item.toString();
    }
    return texts;
}

// A script may return any kind of value, which the caller sorts out; the JSON, XPath and element
// rules give lists. A regular expression gives its own text, as in readString.
RuleValue AnalyzeRule::readStringList(const SourceRule& piece, const RuleValue& value)
{
    switch (piece.mode) {
    case Mode::js:
        return evalJS(piece.rule, value);
    case Mode::json:
        return listOf(jsonOf(value)->getStringList(piece.rule));
    case Mode::xpath:
        return listOf(xpathOf(value)->getStringList(piece.rule));
    case Mode::regex:
        return piece.rule;
    case Mode::defaultMode:
        break;
    }
    return listOf(elementsOf(value)->getStringList(piece.rule));
}

RuleValue AnalyzeRule::replaceInEach(const RuleValue& value, const SourceRule& piece) const
{
    if (piece.replacePattern.isEmpty() || value.isNone())
        return value;
    if (!value.isList())
        return replaceRegex(value.toString(), piece);
    // Each item is replaced on its own, so a pattern can't match across two of them, and the list
    // keeps its length and order.
    RuleValue::List items;
    for (const RuleValue& item : value.items())
        items += replaceRegex(item.toString(), piece);
    return items;
}

}
