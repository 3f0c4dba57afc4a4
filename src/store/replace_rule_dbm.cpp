/*
 * Reads and changes the rules in replace_rules, and announces writes with a ReplaceRuleEvent.
 * Changes to a rule that keeps its id, made by update and pin, go through rewrite, which also
 * clears the rule ids stored with books. Adding, switching and removing rules leave the books
 * alone. upsertAll tells known rules by what they do, through effectOf, and not by their ids.
 */
#include "store/replace_rule_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// The same for two rules that change the same texts in the same way.
QString effectOf(const ReplaceRule& rule)
{
    // Name, group, order and whether the rule is on are left out, so rules that differ only there
    // count as equal. The null character keeps neighbours apart: without it, the pattern "ab" with
    // the replacement "c" would look like "a" with "bc".
    const QStringList parts {rule.pattern, rule.replacement, rule.scope, rule.excludeScope, QString::number(rule.isRegex),
        QString::number(rule.scopeTitle), QString::number(rule.scopeContent)};
    return parts.join(QChar::Null);
}

}

Task<QList<ReplaceRule>> ReplaceRuleDbm::gets(QString keyword) const
{
    // Stays empty without a keyword, so that the query below has no condition.
    Sql matching;
    if (!keyword.isEmpty()) {
        const QString text = u'%' + keyword + u'%';
        matching = where("scope LIKE ? OR pattern LIKE ? OR replacement LIKE ? OR name LIKE ? OR \"group\" LIKE ?", text, text,
            text, text, text);
    }
    return m_database->run(
        [=](Connection& c) { return c.select(tables::replaceRules, matching + orderBy("sort_order DESC, id")); });
}

Task<QList<ReplaceRule>> ReplaceRuleDbm::getAllOf(QList<qint64> ids) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::replaceRules, where("id IN ?", ids)); });
}

Task<qint64> ReplaceRuleDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::replaceRules); });
}

Task<qint64> ReplaceRuleDbm::add(ReplaceRule rule) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::replaceRules, rule); }, ReplaceRuleEvent {});
}

Task<> ReplaceRuleDbm::upsertAll(QList<ReplaceRule> rules) const
{
    return m_database->run(
        [=](Connection& c) {
            c.transaction([&] {
                QSet<QString> effects;
                for (const ReplaceRule& rule : c.select(tables::replaceRules, {}, Connection::Damaged::skip))
                    effects += effectOf(rule);
                QList<ReplaceRule> added = rules;
                added.removeIf([&](const ReplaceRule& rule) {
                    // Looked up before the rule's own effect goes in, or each rule would count as
                    // known. As the set grows on the way, repeats within the given list are
                    // dropped too: of A, A and B with B stored, one A is left.
                    const bool isKnown = effects.contains(effectOf(rule));
                    effects += effectOf(rule);
                    return isKnown;
                });
                c.insertOrReplace(tables::replaceRules, added);
            });
        },
        ReplaceRuleEvent {});
}

Task<qint64> ReplaceRuleDbm::rewrite(std::function<qint64(Connection&)> write) const
{
    // Books know by the ids which rules their stored texts were made with: those of the old rule are to be made anew.
    const auto [books, rules] = co_await m_database->run(
        [=](Connection& c) {
            // Passes over books without ids, so that the count tells whether any book changed: for
            // '', '[]' and '[4]' it is 1, and a ShelfEvent follows. With 0 there is none.
            const qint64 books = c.execute("UPDATE books SET replace_rule_ids = '' WHERE replace_rule_ids NOT IN ('', '[]')");
            return std::pair(books, write(c));
        },
        ReplaceRuleEvent {});
    if (books > 0)
        Event::bus().fire(ShelfEvent {});
    co_return rules;
}

Task<qint64> ReplaceRuleDbm::update(ReplaceRule rule) const
{
    // The rule is captured by value, since the job may run after this method has returned.
    return rewrite([=](Connection& c) { return c.replace(tables::replaceRules, rule); });
}

Task<qint64> ReplaceRuleDbm::pin(qint64 id, bool pinned) const
{
    return rewrite([=](Connection& c) {
        // Unpinning sets the order to 0, not to what it was before pinning.
        return c.execute({"UPDATE replace_rules SET sort_order = ? WHERE id = ?", pinned ? ReplaceRule::pinnedOrder : 0, id});
    });
}

Task<qint64> ReplaceRuleDbm::toggle(qint64 id, bool enabled) const { return toggleMulti({id}, enabled); }

Task<qint64> ReplaceRuleDbm::toggleMulti(QList<qint64> ids, bool enabled) const
{
    // Goes past rewrite: what the rules do under their ids stays the same, so the ids stored with
    // books are kept.
    return m_database->execute({"UPDATE replace_rules SET is_enabled = ? WHERE id IN ?", enabled, ids}, ReplaceRuleEvent {});
}

Task<qint64> ReplaceRuleDbm::disableAll() const
{
    return m_database->execute("UPDATE replace_rules SET is_enabled = 0", ReplaceRuleEvent {});
}

Task<qint64> ReplaceRuleDbm::remove(qint64 id) const { return removeIds({id}); }

Task<qint64> ReplaceRuleDbm::removeIds(QList<qint64> ids) const
{
    return m_database->execute({"DELETE FROM replace_rules WHERE id IN ?", ids}, ReplaceRuleEvent {});
}

}
