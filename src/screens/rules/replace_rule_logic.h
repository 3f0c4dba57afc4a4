// The page of the rules that rewrite texts while they are read.
#pragma once

#include "screens/rules/replace_rule_list.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Owns the list of rules for as long as the page lives, so keyword, order and selection go with
// it.
class ReplaceRuleLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ReplaceRuleList* rules READ rules CONSTANT)
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)

public:
    ReplaceRuleList* rules() { return &m_rules; }
    static Actions menu()
    {
        return {
            {"mine_replaceRule_add", "add_circle", ReplaceRuleList::add},
            {"common_import", "download", [] { ImportDialog::open({ImportType::rule}); }},
        };
    }

protected:
    // The list starts out of sight and empty; this brings about its first load and lets it follow
    // rule events.
    void onReady() override { m_rules.setInSight(true); }

private:
    ReplaceRuleList m_rules;
};

}
