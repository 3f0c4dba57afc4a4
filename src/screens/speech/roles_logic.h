// The roles of read-aloud: who is found by which words, and speaks with which voice. While a book is heard, only those that count
// there.
#pragma once

#include "base/reload.h"
#include "model/role_rule.h"
#include "ui/lists/list_editor.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class RolesLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::ListEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)

public:
    RolesLogic();
    ListEditor* editor() { return &m_editor; }
    Reload* reload() { return &m_reload; }
    static Actions menu();
    Q_INVOKABLE void search(const QString& text);
    Q_INVOKABLE void toggle(const QString& id, bool active);
    Q_INVOKABLE void edit(const QString& id);
    Q_INVOKABLE static void add();

protected:
    void onReady() override;

private:
    PageTask<> load();
    Task<> remove(QStringList ids);
    static Task<> exportRoles(QList<RoleRule> roles);

    QString m_keyword;
    RecordList<RoleRule, &RoleRule::id> m_roles;
    ListEditor m_editor;
    Reload m_reload {this, &RolesLogic::load, QStringLiteral("loading the roles")};
};

}
