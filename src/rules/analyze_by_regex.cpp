/*
 * Applies a chain of regular expressions to a text. Each expression but the last cuts the text
 * down to its own matches, joined with nothing between them, and the last one is matched against
 * what remains. getElements and getElement share narrowed() for the first part and differ in how
 * many matches of the last expression they take.
 */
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
    // After an empty match the search moves on by one, or it would find the same spot forever: a*
    // on "baa" matches nothing at 0, so the next search starts at 1 and finds "aa".
    for (; match; match = regex->match(text, match->end() + (match->length() == 0 ? 1 : 0))) {
        // Looking for one may take a while.
        RuleLimits::check();
        use(*match);
    }
}

// What the expressions from `index` up to the last one leave of the text; none when one of them finds nothing.
std::optional<QString> narrowed(QString text, const QStringList& expressions, qsizetype index)
{
    for (; index < expressions.size() - 1; ++index) {
        QString matches;
        // Kept apart from the collected text, since an expression may match and still leave an
        // empty text.
        bool isFound = false;
        forEachMatch(expressions[index], text, [&](const Regex::Match& match) {
            isFound = true;
            matches += match.text();
        });
        if (!isFound)
            return std::nullopt;
        text = matches;
    }
    return text;
}

}

QList<QStringList> AnalyzeByRegex::getElements(const QString& text, const QStringList& expressions, qsizetype index)
{
    QList<QStringList> items;
    // An index past the end gives no items, so last() is reached only when the list has an
    // expression.
    const auto rest = index < expressions.size() ? narrowed(text, expressions, index) : std::nullopt;
    if (rest) {
        forEachMatch(expressions.last(), *rest, [&items](const Regex::Match& match) {
            items += groupsOf(match);
            RuleLimits::foundItems(items.size());
        });
    }
    return items;
}

std::optional<QStringList> AnalyzeByRegex::getElement(const QString& text, const QStringList& expressions, qsizetype index)
{
    const auto rest = index < expressions.size() ? narrowed(text, expressions, index) : std::nullopt;
    const auto last = rest ? RegExpExt::from(expressions.last()) : std::nullopt;
    const auto match = last ? last->match(*rest) : std::nullopt;
    return match ? std::optional(groupsOf(*match)) : std::nullopt;
}

}
