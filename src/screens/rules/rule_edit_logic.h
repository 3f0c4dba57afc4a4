// Makes a replace rule, or changes the one that it is opened with. One made from a text that the user has selected in the reader
// begins with a pattern that finds it.
#pragma once

#include "base/regex.h"
#include "model/replace_rule.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedRule : ReplaceRule {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString group MEMBER group)
    Q_PROPERTY(QString pattern MEMBER pattern)
    Q_PROPERTY(QString replacement MEMBER replacement)
    Q_PROPERTY(QString scope MEMBER scope)
    Q_PROPERTY(bool scopeTitle MEMBER scopeTitle)
    Q_PROPERTY(bool scopeContent MEMBER scopeContent)
    Q_PROPERTY(QString excludeScope MEMBER excludeScope)
    Q_PROPERTY(bool isEnabled MEMBER isEnabled)
    Q_PROPERTY(bool isRegex MEMBER isRegex)
    Q_PROPERTY(QString timeout MEMBER timeout)

public:
    EditedRule(ReplaceRule rule = {}) : ReplaceRule(std::move(rule)), timeout(QString::number(timeoutMillisecond)) { }
    // As typed; none when it is no whole number.
    std::optional<qint64> milliseconds() const;

    QString timeout;
};

class RuleEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EditedRule rule READ rule WRITE setRule NOTIFY ruleChanged)
    Q_PROPERTY(bool isNew READ isNew CONSTANT)
    Q_PROPERTY(bool hasTimeout READ hasTimeout NOTIFY ruleChanged)
    // Its pattern can't be read, and changes nothing.
    Q_PROPERTY(bool isBroken READ isBroken NOTIFY ruleChanged)
    // Made from a selected text: that, and the book that it stands in.
    Q_PROPERTY(bool fromSelection READ isFromSelection CONSTANT)
    Q_PROPERTY(QString selectedText READ selectedText CONSTANT)
    Q_PROPERTY(QString bookName READ bookName CONSTANT)
    Q_PROPERTY(QString sourceName READ sourceName CONSTANT)

public:
    const EditedRule& rule() const { return m_rule; }
    void setRule(const EditedRule& rule);
    bool isNew() const { return m_rule.id < 0; }
    bool hasTimeout() const { return m_rule.milliseconds().has_value(); }
    bool isBroken() const { return m_rule.isRegex && !Regex(m_rule.pattern).isValid(); }
    bool isFromSelection() const { return m_rule.selectedText && m_rule.book; }
    QString selectedText() const { return m_rule.selectedText.value_or(QString()); }
    QString bookName() const;
    QString sourceName() const;

    // Finds the selected text: as it stands, or by its beginning and its end.
    Q_INVOKABLE void setPattern(bool fuzzy);

signals:
    void ruleChanged();

protected:
    void onInit() override;
    Task<bool> save() override;

private:
    EditedRule m_rule;
};

}
