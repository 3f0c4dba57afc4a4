// The rules that rewrite titles and texts.
#pragma once

#include "model/replace_rule.h"
#include "store/database.h"

namespace reader {

class ReplaceRuleDbm {
public:
    explicit ReplaceRuleDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // The highest order first. The keyword may stand in any text of a rule.
    Task<QList<ReplaceRule>> gets(QString keyword = {}) const;
    // In no order.
    Task<QList<ReplaceRule>> getAllOf(QList<qint64> ids) const;
    Task<qint64> count() const;

    // The new rule's id.
    Task<qint64> add(ReplaceRule rule) const;
    // A rule that does what a stored one does stays out: the user may have renamed that one, or switched it on.
    Task<> upsertAll(QList<ReplaceRule> rules) const;

    // These return how many rules changed.
    Task<qint64> update(ReplaceRule rule) const;
    // Puts the rule before all others, or back among them.
    Task<qint64> pin(qint64 id, bool pinned) const;
    Task<qint64> toggle(qint64 id, bool enabled) const;
    Task<qint64> toggleMulti(QList<qint64> ids, bool enabled) const;
    Task<qint64> disableAll() const;
    Task<qint64> remove(qint64 id) const;
    Task<qint64> removeIds(QList<qint64> ids) const;

private:
    // Changes rules whose ids stay the same.
    Task<qint64> rewrite(std::function<qint64(store::Connection&)> write) const;

    std::shared_ptr<store::Database> m_database;
};

}
