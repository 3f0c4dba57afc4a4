// What rules reach besides their content: variables, scripts, replacements, and the address that links start from.
#include "rules/analyze_rule.h"

#include "base/network_utils.h"
#include "base/reg_exps.h"
#include "base/task.h"
#include "model/book.h"
#include "model/rss_article.h"
#include "rules/rule_limits.h"
#include "script/js_engine.h"

#include <QDebug>

namespace reader {

namespace {

// Texts from this length on don't reach scripts.
constexpr qsizetype kLongestResult = 1 << 20;
// Addresses are keys of the library. Some hold a small picture.
constexpr qsizetype kLongestLink = 100'000;

// "$1" as the text of that group; numbers beyond the last group stay as written.
QString expandGroups(const QString& replacement, const Regex::Match& match)
{
    static const Regex reference(u"\\$([0-9]+)"_qs);
    return reference.replace(replacement, [&match](const Regex::Match& found) {
        bool isNumber = false;
        const int group = found.text(1).toInt(&isNumber);
        if (!isNumber || group > match.groupCount())
            return found.text();
        if (!match.hasGroup(group))
            throw Error(u"group %1 took no part in the match"_qs.arg(group));
        return match.text(group);
    });
}

}

void AnalyzeRule::put(const QString& key, const QString& value)
{
    RuleLimits::foundText(value);
    if (state.ruleData)
        state.ruleData->putVariable(key, value);
    else if (m_source)
        m_source->put(key, value);
}

QString AnalyzeRule::get(const QString& key) const
{
    if (const auto* book = dynamic_cast<const Book*>(state.ruleData.get()); book && key == u"bookName"_qs)
        return book->name;
    if (const auto value = state.ruleData ? state.ruleData->getVariable(key) : std::nullopt)
        return *value;
    return m_source ? m_source->get(key).value_or(u""_qs) : u""_qs;
}

void AnalyzeRule::putRule(const TextMap& putMap, const RuleValue& content)
{
    for (const auto& [name, rule] : putMap)
        put(name, getString(rule, content));
}

RuleValue AnalyzeRule::evalJS(const QString& code, const RuleValue& result)
{
    const QString* text = result.text();
    JsBindings bindings = {
        {u"result"_qs, text && text->size() < kLongestResult ? Json(*text) : Json()},
        {u"baseUrl"_qs, state.baseUrl ? Json(*state.baseUrl) : Json()},
        {u"chapter"_qs, Json()},
        {u"title"_qs, Json()},
        {u"src"_qs, Json("")},
        {u"nextChapterUrl"_qs, Json()},
    };
    // The records are long, and lists run a script for each of thousands of titles.
    const auto bind = [&](const QString& name, const BaseSource* record) {
        if (!state.areRecordsBound || code.contains(name))
            bindings.emplace_back(name, record ? record->toJson() : Json());
    };
    bind(u"source"_qs, m_source);
    bind(u"book"_qs, dynamic_cast<const Book*>(state.ruleData.get()));
    bind(u"rssArticle"_qs, dynamic_cast<const RssArticle*>(state.ruleData.get()));
    state.areRecordsBound = true;
    JsEngine& engine = m_source ? m_source->engine() : JsEngine::shared();
    RuleLimits::check();
    return RuleValue(engine.eval(code, bindings, RuleLimits::timeLeft()));
}

QString AnalyzeRule::replaceRegex(const QString& text, const SourceRule& piece) const
{
    if (piece.replacePattern.isEmpty())
        return text;
    RuleLimits::check();
    const auto pattern = RegExpExt::from(piece.replacePattern);
    if (!pattern)
        return text;
    const auto match = pattern->match(text);
    if (!match)
        return text;
    if (!piece.replacement.contains(u'$')) {
        const QString replaced
            = pattern->replace(text, [&piece](const Regex::Match&) { return RuleLimits::foundText(piece.replacement); });
        // A replacement can't empty a value.
        return replaced.isEmpty() ? text : replaced;
    }
    // With groups it extracts: what is around the match doesn't appear.
    try {
        return expandGroups(piece.replacement, *match);
    } catch (const Error& error) {
        qWarning().noquote() << u"replaceRegex error: "_qs + error.message();
        return text;
    }
}

std::optional<Uri> AnalyzeRule::setRedirectUrl(const QString& url)
{
    try {
        state.redirectUrl = Uri::parse(url);
    } catch (const Error& error) {
        qWarning().noquote() << u"URL(%1) error\n%2"_qs.arg(url, error.message());
    }
    return state.redirectUrl;
}

// Links start from the base address, whatever address was set before.
QString AnalyzeRule::absoluteUrl(const QString& link)
{
    setRedirectUrl(state.baseUrl.value_or(u""_qs));
    if (link.isEmpty() || link.size() > kLongestLink)
        return u""_qs;
    return NetworkUtils::getAbsoluteURL(state.redirectUrl ? state.redirectUrl->toString() : QString(), link, false);
}

}
