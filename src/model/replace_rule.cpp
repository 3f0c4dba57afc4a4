/*
 * Builds replacement rules from JSON or from text that the reader selected, writes them back, and
 * decides whether a rule applies to a book. Reading fills a default rule key by key, so the order
 * of the keys decides what survives a failure.
 */
#include "model/replace_rule.h"

#include "base/task.h"
#include "model/book.h"
#include "model/json_fields.h"
#include "settings/trans.h"

namespace reader {

using namespace jsonFields;

ReplaceRule ReplaceRule::fromJson(const Json& map)
{
    ReplaceRule rule;
    // Flags that the reading doesn't reach keep their defaults; those that it finds missing are off.
    try {
        // Inside the `try`, so that a value that is no object also ends in a warning and a rule
        // with all defaults.
        object(map);
        rule.id = looseNumber(map, "id", -1);
        rule.name = text(map, "name");
        rule.group = text(map, "group");
        // If this holds a number, say, the reading ends here: id, name and group are kept, and
        // `isEnabled` stays true by default.
        rule.pattern = text(map, "pattern");
        rule.replacement = text(map, "replacement");
        rule.scope = text(map, "scope");
        rule.scopeTitle = looseFlag(map, "scopeTitle");
        rule.scopeContent = looseFlag(map, "scopeContent");
        rule.excludeScope = text(map, "excludeScope");
        rule.isEnabled = looseFlag(map, "isEnabled");
        rule.isRegex = looseFlag(map, "isRegex");
        rule.timeoutMillisecond = looseNumber(map, "timeoutMillisecond", 3000);
        rule.sortOrder = looseNumber(map, "sortOrder");
    } catch (...) {
        qWarning().noquote() << "ReplaceRule.fromJson: " + currentErrorText();
    }
    return rule;
}

ReplaceRule ReplaceRule::fromSelection(const QString& text, const std::shared_ptr<Book>& book)
{
    ReplaceRule rule;
    rule.name = text.left(10);
    // Ten units may cut a surrogate pair in half; the lone first half is dropped, which leaves
    // nine. The size test comes first because `back()` needs a text that isn't empty.
    if (text.size() > 10 && rule.name.back().isHighSurrogate())
        rule.name.chop(1);
    rule.group = Trans::tr(QStringLiteral("mine_replaceRule_form_selectedText"));
    rule.pattern = text;
    // The selection is to be found literally, so a "." or "(" in it must not act as a pattern.
    rule.isRegex = false;
    // `book` is used without a test and must not be null.
    rule.scope = book->name;
    rule.selectedText = text;
    rule.book = book;
    return rule;
}

Json ReplaceRule::toJson() const
{
    return {{"id", id}, {"name", name}, {"group", group}, {"pattern", pattern}, {"replacement", replacement}, {"scope", scope},
        {"scopeTitle", scopeTitle}, {"scopeContent", scopeContent}, {"excludeScope", excludeScope}, {"isEnabled", isEnabled},
        {"isRegex", isRegex}, {"timeoutMillisecond", timeoutMillisecond}, {"sortOrder", sortOrder}};
}

bool ReplaceRule::scoped(const QStringList& scopes) const
{
    const auto contains = [&](const QString& part) {
        return std::any_of(scopes.begin(), scopes.end(), [&](const QString& text) { return text.contains(part); });
    };
    // Exclusion is decided first and wins over `scope`. The test for an empty `excludeScope` is
    // needed because each text contains the empty text, which would exclude everything.
    if (!isEnabled || (!excludeScope.isEmpty() && contains(excludeScope)))
        return false;
    // Also true for an empty list. A scope has nothing to compare with then, and the rule applies.
    const bool isNameless = std::all_of(scopes.begin(), scopes.end(), [](const QString& text) { return text.isEmpty(); });
    // The whole scope must occur within one of the texts: "Em" fits a book named "Emma", but
    // "Emma, Persuasion" doesn't.
    return scope.isEmpty() || isNameless || contains(scope);
}

ReplaceRule ReplaceRule::copyWith(qint64 id) const
{
    ReplaceRule copy = *this;
    copy.id = id;
    copy.scope.clear();
    copy.excludeScope.clear();
    copy.selectedText.reset();
    copy.book.reset();
    return copy;
}

}
