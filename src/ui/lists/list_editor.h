// The manage mode of a list: records are selected, and something is done to all of them.
//
//   ListEditor m_editor {m_rules, [this] {
//       const bool any = m_rules.selectedCount() > 0;
//       return Actions {{"common_delete", "delete", [this] { return remove(m_rules.selectedKeys()); }, any}, …};
//   }};
//   Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
//
// ListPage shows it all; other pages show the actions in a BottomNavigationPanel.
#pragma once

#include "base/json.h"
#include "ui/actions/action.h"
#include "ui/lists/record_list.h"

#include <qqmlregistration.h>

namespace reader {

class ListEditor : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::RecordModel* list READ list CONSTANT)
    Q_PROPERTY(bool active READ isActive WRITE setActive NOTIFY activeChanged)
    // The first one selects all, or none.
    Q_PROPERTY(QList<reader::Action> actions READ actions NOTIFY actionsChanged)

public:
    ListEditor(RecordModel& list, std::function<Actions()> actions);

    RecordModel* list() const { return &m_list; }
    bool isActive() const { return m_active; }
    void setActive(bool active);
    // What is selected when the mode ends, or begins anew, stays so.
    bool keepsSelection = false;
    Actions actions() const;
    Q_INVOKABLE void toggleAll() { m_list.toggleAll(); }

signals:
    void activeChanged();
    // Changes of the list are followed; whoever knows of others emits this.
    void actionsChanged();

private:
    RecordModel& m_list;
    std::function<Actions()> m_actions;
    bool m_active = false;
};

// Hands them to the user as a file that can be imported again, and says how it went. They are made on the pool.
// The file's name begins with their kind and number, and may tell more.
//   exportRecords([rules] { return toJson(rules); }, "import_type_rule", "mine_main_replaceRule")
Task<> exportRecords(std::function<Json()> records, QString kind, QString what, QString more = {});

}
