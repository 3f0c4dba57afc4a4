// The rules that find the headings of plain-text novels. One of them is chosen: for the book that the page was opened for, or as
// the one that the user prefers. The page gives its id when it closes, -1 for none.
#pragma once

#include "base/reload.h"
#include "model/txt_toc_rule.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class TocRuleLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)
    Q_PROPERTY(qlonglong chosen MEMBER m_chosen NOTIFY chosenChanged)

public:
    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }
    const QList<TxtTocRule>& rules() const { return m_rules.records(); }
    static Actions menu();

    // Choosing it again takes the choice back.
    Q_INVOKABLE void choose(qint64 id);
    Q_INVOKABLE QList<reader::Action> actions(qint64 id);

signals:
    void chosenChanged();

protected:
    void onInit() override;
    void onReady() override;
    bool onBack() override;

private:
    PageTask<> load();
    Actions bulkActions();
    Task<> removeSelected();
    Task<> exportSelected();

    RecordList<TxtTocRule, &TxtTocRule::id> m_rules;
    ListEditor m_editor {m_rules, [this] { return bulkActions(); }};
    Reload m_reload {this, &TocRuleLogic::load, QStringLiteral("loading the rules for headings")};
    qlonglong m_chosen = -1;
    // The choice is the user's preferred rule.
    bool m_isDefault = true;

public:
    TocRuleLogic();
};

}
