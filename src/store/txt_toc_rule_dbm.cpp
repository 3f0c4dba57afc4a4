/*
 * Reads and writes the rows of txtTocRules, handing the database closures that it runs with a
 * connection. Methods that may touch several rows wrap their work in one transaction, and the
 * writes pass a TxtTocRuleEvent along. Rules that need a fresh id go through one helper, which
 * places them above the ids still in use elsewhere. The preferred id it needs is read while the
 * closure is built, before the database runs it.
 */
#include "store/txt_toc_rule_dbm.h"

#include "settings/prefs_other.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

// A deleted rule's id may still be the user's preferred one, or that of books: no other rule gets it.
qint64 insertNew(Connection& c, const TxtTocRule& rule, qint64 preferred)
{
    const qint64 id = c.insert(tables::txtTocRules, rule);
    // Books that don't come from the web may keep a rule's id in toc_url. Texts that aren't purely
    // digits are skipped, and 15 digits at most keep the cast within 64 bits. Without a match max
    // gives NULL, which counts as 0 below.
    const auto ofBooks
        = c.value<qint64>("SELECT max(CAST(toc_url AS INTEGER)) FROM books WHERE origin NOT LIKE 'http:%' "
                          "AND origin NOT LIKE 'https:%' AND toc_url NOT GLOB '*[^0-9]*' AND length(toc_url) BETWEEN 1 AND 15");
    // With 7 preferred and 12 the highest in books, lowest is 13: a row inserted as 9 moves to 13,
    // one inserted as 15 stays.
    const qint64 lowest = std::max(preferred, ofBooks.value_or(0)) + 1;
    if (id >= lowest)
        return id;
    c.execute("UPDATE txtTocRules SET id = ? WHERE id = ?", lowest, id);
    return lowest;
}

}

Task<QList<TxtTocRule>> TxtTocRuleDbm::gets() const
{
    return m_database->run([](Connection& c) { return c.select(tables::txtTocRules); });
}

Task<std::optional<TxtTocRule>> TxtTocRuleDbm::getBy(qint64 id) const
{
    return m_database->run([=](Connection& c) { return c.selectOne(tables::txtTocRules, where("id = ?", id)); });
}

Task<qint64> TxtTocRuleDbm::count() const
{
    return m_database->run([](Connection& c) { return c.countX(tables::txtTocRules); });
}

Task<QList<TxtTocRule>> TxtTocRuleDbm::getAllOf(QList<qint64> ids) const
{
    return m_database->run([=](Connection& c) { return c.select(tables::txtTocRules, where("id IN ?", ids)); });
}

Task<qint64> TxtTocRuleDbm::add(TxtTocRule rule) const
{
    return m_database->run([=, preferred = PrefsOther::txtRuleId()](
                               Connection& c) { return c.transaction([&] { return insertNew(c, rule, preferred); }); },
        TxtTocRuleEvent {});
}

Task<> TxtTocRuleDbm::upsertAll(QList<TxtTocRule> rules) const
{
    return m_database->run(
        [=, preferred = PrefsOther::txtRuleId()](Connection& c) {
            c.transaction([&] {
                for (const TxtTocRule& rule : rules) {
                    // The check sees rows inserted earlier in this loop, so a pattern that is
                    // twice in the list is stored once.
                    if (!c.exists(tables::txtTocRules, where("rule = ?", rule.rule)))
                        insertNew(c, rule, preferred);
                }
            });
        },
        TxtTocRuleEvent {});
}

Task<> TxtTocRuleDbm::restoreAll(QList<TxtTocRule> rules) const
{
    return m_database->run(
        [=, preferred = PrefsOther::txtRuleId()](Connection& c) {
            c.transaction([&] {
                for (const TxtTocRule& rule : rules) {
                    // Must be read before the delete, which frees the id. If rule A holds id 3 and
                    // B is restored as 3, B takes 3 and A comes back under a new id; with equal
                    // patterns the restored row simply replaces the old one.
                    const auto other = c.selectOne(tables::txtTocRules, where("id = ?", rule.id));
                    c.delete_(tables::txtTocRules, where("id = ?", rule.id));
                    const qint64 id = c.insert(tables::txtTocRules, rule);
                    c.execute("UPDATE txtTocRules SET id = ? WHERE id = ?", rule.id, id);
                    if (other && other->rule != rule.rule)
                        insertNew(c, *other, preferred);
                }
            });
        },
        TxtTocRuleEvent {});
}

Task<qint64> TxtTocRuleDbm::update(TxtTocRule rule) const
{
    return m_database->run([=](Connection& c) { return c.replace(tables::txtTocRules, rule); }, TxtTocRuleEvent {});
}

Task<qint64> TxtTocRuleDbm::remove(qint64 id) const { return removeIds({id}); }

Task<qint64> TxtTocRuleDbm::removeIds(QList<qint64> ids) const
{
    return m_database->execute({"DELETE FROM txtTocRules WHERE id IN ?", ids}, TxtTocRuleEvent {});
}

}
