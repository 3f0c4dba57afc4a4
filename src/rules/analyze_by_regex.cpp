#include "rules/analyze_by_regex.h"

#include "base/reg_exps.h"

namespace reader {

namespace {

QStringList groupsOf(const Regex::Match& match)
{
    QStringList groups;
    for (int group = 0; group <= match.groupCount(); ++group)
        groups += match.text(group);
    return groups;
}

// The matches of the last expression in what the others leave of the text.
QList<Regex::Match> matchesOfLast(QString text, const QStringList& expressions, qsizetype index)
{
    for (; index < expressions.size(); ++index) {
        const auto regex = RegExpExt::from(expressions[index]);
        const QList<Regex::Match> matches = regex ? regex->matchAll(text) : QList<Regex::Match>();
        if (matches.isEmpty() || index == expressions.size() - 1)
            return matches;
        QString narrowed;
        for (const Regex::Match& match : matches)
            narrowed += match.text();
        text = narrowed;
    }
    return {};
}

}

QList<QStringList> AnalyzeByRegex::getElements(const QString& text, const QStringList& expressions, qsizetype index)
{
    QList<QStringList> items;
    for (const Regex::Match& match : matchesOfLast(text, expressions, index))
        items += groupsOf(match);
    return items;
}

std::optional<QStringList> AnalyzeByRegex::getElement(const QString& text, const QStringList& expressions, qsizetype index)
{
    const QList<Regex::Match> matches = matchesOfLast(text, expressions, index);
    return matches.isEmpty() ? std::nullopt : std::optional(groupsOf(matches.first()));
}

}
