/*
 * Keeps a record's rule variables, passing each change through the analysis cache under the
 * record's key.
 */
#include "model/rule_data.h"

#include "model/ana_cache.h"

namespace reader {

bool RuleDataInterface::putVariable(const QString& key, const QString& value)
{
    // Comes before the change, and its result isn't used: it can stop the store just by throwing.
    checkRoom(m_variables, key, value);
    AnaCache::instance().putVariable(this->key(), m_variables, key, value);
    return true;
}

std::optional<QString> RuleDataInterface::getVariable(const QString& key) const { return valueOf(m_variables, key); }

std::optional<QString> RuleDataInterface::getAllVariable() const
{
    if (m_variables.empty())
        return std::nullopt;
    // The qualified name is needed, as the member `toJson` hides the free function.
    return toText(reader::toJson(m_variables));
}

}
