// A record with variables that rules set and read.
#pragma once

#include "model/base_source.h"

namespace reader {

class RuleDataInterface : public BaseSource {
public:
    // Mirrors all variables in the analysis cache. True: the record holds the variable now.
    bool putVariable(const QString& key, const QString& value);
    std::optional<QString> getVariable(const QString& key) const;
    // All variables as JSON text, or none when there are none.
    std::optional<QString> getAllVariable() const;

    // For jobs that work on a copy of the record.
    const TextMap& variables() const { return m_variables; }
    void setVariables(TextMap variables) { m_variables = std::move(variables); }

private:
    TextMap m_variables;
};

}
