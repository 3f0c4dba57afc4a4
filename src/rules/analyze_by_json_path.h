// JSONPath rules over a decoded value, with shortened expressions, and texts that hold expressions as "{$.name}".
#pragma once

#include "rules/rule_value.h"

#include <QStringList>

#include <memory>
#include <optional>

namespace reader {

class RuleAnalyzer;

class AnalyzeByJSonPath {
public:
    explicit AnalyzeByJSonPath(const RuleValue& value) : m_root(parse(value)) { }

    // All throw an Error when the rule isn't balanced. Other failures are printed and find nothing.
    std::optional<QString> getString(const QString& rule) const { return getString(rule, 0); }
    QStringList getStringList(const QString& rule) const;
    RuleValue::List getList(const QString& rule) const;
    // A map or a list.
    RuleValue getObject(const QString& rule) const;

    // Gives "$.data.list" for "data.list".
    static QString completeRule(const QString& rule);

private:
    static std::shared_ptr<const Json> parse(const RuleValue& value);
    // The values of all matches. Throws an Error for what is no expression.
    RuleValue::List read(const QString& expression) const;
    static QStringList textsOf(const RuleValue::List& values);
    bool hasNothingFor(const QString& rule) const { return rule.isEmpty() || m_root->empty(); }
    std::optional<QString> getString(const QString& rule, int depth) const;
    QString innerRule(RuleAnalyzer& analyzer, int depth) const;

    std::shared_ptr<const Json> m_root;
};

}
