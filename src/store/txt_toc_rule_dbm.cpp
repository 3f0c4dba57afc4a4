#include "store/txt_toc_rule_dbm.h"

#include "store/tables.h"

namespace reader {

using namespace store;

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

Task<qint64> TxtTocRuleDbm::add(TxtTocRule rule) const
{
    return m_database->run([=](Connection& c) { return c.insert(tables::txtTocRules, rule); }, TxtTocRuleEvent {});
}

Task<> TxtTocRuleDbm::upsertAll(QList<TxtTocRule> rules) const
{
    return m_database->run([=](Connection& c) { c.insertOrReplace(tables::txtTocRules, rules); }, TxtTocRuleEvent {});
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
