#include "rules/analyze_by_regex.h"

#include "base/reg_exps.h"
#include "rules/rule_limits.h"

namespace reader {

namespace {

QStringList groupsOf(const Regex::Match& match)
{
    QStringList groups;
    for (int group = 0; group <= match.groupCount(); ++group)
        groups += match.text(group);
    return groups;
}

// One after another, since a page holds as many as it likes.
template <typename Use> void forEachMatch(const QString& expression, const QString& text, Use use)
{
    const auto regex = RegExpExt::from(expression);
    auto match = regex ? regex->match(text) : std::nullopt;
    for (; match; match = regex->match(text, match->end() + (match->length() == 0 ? 1 : 0))) {
        // Looking for one may take a while.
        RuleLimits::check();
        use(*match);
    }
}

// What the expressions from `index` up to the last one leave of the text.
QString narrowed(QString text, const QStringList& expressions, qsizetype index)
{
    for (; index < expressions.size() - 1; ++index) {
        QString matches;
        forEachMatch(expressions[index], text, [&matches](const Regex::Match& match) { matches += match.text(); });
        text = matches;
    }
    return text;
}

}

QList<QStringList> AnalyzeByRegex::getElements(const QString& text, const QStringList& expressions, qsizetype index)
{
    QList<QStringList> items;
    if (index < expressions.size()) {
        forEachMatch(expressions.last(), narrowed(text, expressions, index), [&items](const Regex::Match& match) {
            items += groupsOf(match);
            RuleLimits::foundItems(items.size());
        });
    }
    return items;
}

std::optional<QStringList> AnalyzeByRegex::getElement(const QString& text, const QStringList& expressions, qsizetype index)
{
    const auto last = index < expressions.size() ? RegExpExt::from(expressions.last()) : std::nullopt;
    const auto match = last ? last->match(narrowed(text, expressions, index)) : std::nullopt;
    return match ? std::optional(groupsOf(*match)) : std::nullopt;
}

}
