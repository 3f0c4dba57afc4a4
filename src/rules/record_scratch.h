// What rules leave on a record: variables, and the scratch store of "@put" and "@get". Jobs work on copies of records;
// with this the records themselves get what a job set, and keep what others set meanwhile.
#pragma once

#include "model/rule_data.h"

namespace reader {

class RecordScratch {
public:
    // What the record holds before a job.
    explicit RecordScratch(const RuleDataInterface& record) : m_variables(record.variables()), m_stored(record.stored()) { }

    void copyTo(RuleDataInterface& record) const
    {
        record.setVariables(m_variables);
        record.setStored(m_stored);
    }
    // What the job's copy holds by now and didn't before.
    void writeChanges(const RuleDataInterface& from, RuleDataInterface& to) const
    {
        for (const auto& [key, value] : from.variables()) {
            if (valueOf(m_variables, key) != value)
                to.putVariable(key, value);
        }
        for (const auto& [key, value] : from.stored()) {
            if (valueOf(m_stored, key) != value)
                to.put(key, value);
        }
    }

    template <typename Fields, typename Record> static std::shared_ptr<Record> copyOf(const Record& record)
    {
        const auto copy = std::make_shared<Record>(static_cast<const Fields&>(record));
        RecordScratch(record).copyTo(*copy);
        return copy;
    }

private:
    TextMap m_variables;
    TextMap m_stored;
};

}
