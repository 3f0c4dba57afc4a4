// The replace rules as a list to search, switch and manage: on their page, and in the reader for the open book.
//   RuleTile { rules: page.logic.rules }
#pragma once

#include "base/reload.h"
#include "base/subscription.h"
#include "model/book.h"
#include "model/replace_rule.h"
#include "ui/lists/list_editor.h"

#include <qqmlregistration.h>

namespace reader {

class ReplaceRuleList : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // In the order in which the rules work, not reversed.
    Q_PROPERTY(bool positive READ isPositive NOTIFY orderChanged)
    // Only what is in sight follows changes.
    Q_PROPERTY(bool inSight MEMBER m_inSight WRITE setInSight)

public:
    ReplaceRuleList();

    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }
    const QList<ReplaceRule>& rules() const { return m_rules.records(); }
    void setInSight(bool inSight);
    // Rules that work on the book come first.
    void setBook(const BookPtr& book);

    Q_INVOKABLE void search(const QString& text);
    bool isPositive() const { return m_positive; }
    Q_INVOKABLE void toggleOrder();
    Q_INVOKABLE void toggle(qint64 id, bool enabled);
    // What can be done with one rule.
    Q_INVOKABLE QList<reader::Action> actions(qint64 id);
    static void add();

signals:
    void orderChanged();

private:
    using List = RecordList<ReplaceRule, &ReplaceRule::id>;
    bool applies(const ReplaceRule& rule) const;
    PageTask<> load();
    Actions bulkActions();
    Task<> removeSelected();
    Task<> toggleSelected(bool enabled);
    Task<> exportSelected();

    List m_rules;
    ListEditor m_editor {m_rules, [this] { return bulkActions(); }};
    Reload m_reload {this, &ReplaceRuleList::load, QStringLiteral("loading the replace rules")};
    QString m_keyword;
    // The book that is open.
    BookPtr m_book;
    // Its names, address and source.
    QStringList m_scopes;
    // By the rules' ids, whether they work on that book and come first. As it was when the list was opened: a rule that is
    // switched stays under the mouse.
    QHash<qint64, bool> m_isFirst;
    bool m_positive = true;
    bool m_inSight = false;
    Subscription m_changes;
};

}
