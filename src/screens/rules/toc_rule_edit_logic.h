// Makes a rule that finds headings, or changes the one that it is opened with.
#pragma once

#include "base/regex.h"
#include "model/txt_toc_rule.h"
#include "store/dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "ui/forms/form_logic.h"

#include <qqmlregistration.h>

namespace reader {

// As the form shows it.
struct EditedTocRule : TxtTocRule {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString rule MEMBER rule)
    Q_PROPERTY(QString example MEMBER example)
};

class TocRuleEditLogic : public FormLogic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::EditedTocRule rule READ rule WRITE setRule NOTIFY ruleChanged)
    Q_PROPERTY(bool isNew READ isNew CONSTANT)
    // Its pattern can't be read, and finds nothing.
    Q_PROPERTY(bool isBroken READ isBroken NOTIFY ruleChanged)

public:
    const EditedTocRule& rule() const { return m_rule; }
    void setRule(const EditedTocRule& rule)
    {
        m_rule = rule;
        emit ruleChanged();
        touch();
    }
    bool isNew() const { return m_rule.id < 0; }
    bool isBroken() const { return !Regex(m_rule.rule).isValid(); }

signals:
    void ruleChanged();

protected:
    void onInit() override { m_rule = {argument<TxtTocRule>().value_or(TxtTocRule())}; }
    Task<bool> save() override
    {
        const TxtTocRule rule = m_rule;
        if (rule.id < 0)
            co_await Dbm::txtTocRule().add(rule);
        else
            co_await Dbm::txtTocRule().update(rule);
        co_return true;
    }

private:
    EditedTocRule m_rule;
};

}
