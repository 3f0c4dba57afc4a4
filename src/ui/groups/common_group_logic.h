// Groups of sources, feeds or rules, to choose some or to pick the one into which things move:
//
//   const auto chosen = co_await CommonGroupLogic::choose(CommonGroupAdapter::sources(), m_groups);
//   const auto group = co_await CommonGroupLogic::pick(CommonGroupAdapter::sources());
//
// Within a page: a member m_groups {CommonGroupAdapter::sources(), chosen}, shown by CommonGroupPage { logic: … }.
// The empty name stands for what has no group.
#pragma once

#include "base/reload.h"
#include "ui/actions/action.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Where the groups come from, and who changes them.
struct CommonGroupAdapter {
    std::function<Task<QStringList>(QString keyword)> getGroups;
    std::function<Task<>(QStringList names)> removeGroups;
    std::function<Task<>(QString name, QString newName)> renameGroup;

    // Of book sources, and of feeds.
    static CommonGroupAdapter sources();
    static CommonGroupAdapter feeds();
};

struct GroupName {
    QString name;
};

class CommonGroupLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(reader::RecordModel* groups READ groups CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // A tap picks a group; names can be changed and added.
    Q_PROPERTY(bool picks READ picks CONSTANT)
    Q_PROPERTY(QList<reader::Action> actions READ actions NOTIFY actionsChanged)

public:
    enum class Type { choose, move };

    explicit CommonGroupLogic(CommonGroupAdapter adapter, const QStringList& chosen = {}, Type type = Type::choose);
    // These show a sheet. None when the user dismissed it.
    static Task<std::optional<QStringList>> choose(CommonGroupAdapter adapter, QStringList chosen = {});
    static Task<std::optional<QString>> pick(CommonGroupAdapter adapter);

    RecordModel* groups() { return &m_groups; }
    Reload* reload() { return &m_reload; }
    bool picks() const { return m_type == Type::move; }
    Actions actions();
    // Also those that the filter hides.
    QStringList chosen() const { return m_groups.chosenKeys(); }

    Q_INVOKABLE void filter(const QString& keyword);
    Q_INVOKABLE void tap(int row);
    Q_INVOKABLE void rename(const QString& name, const QString& newName);
    // The new group is there for the next tap; nothing is stored before something moves into it.
    Q_INVOKABLE void add(const QString& name);

signals:
    void actionsChanged();
    // The user wants to type a new name.
    void adding();

private:
    PageTask<> load();
    PageTask<> removeChosen();

    CommonGroupAdapter m_adapter;
    Type m_type;
    QString m_keyword;
    QStringList m_added;
    RecordList<GroupName, &GroupName::name> m_groups {{"name", &GroupName::name}};
    Reload m_reload {this, &CommonGroupLogic::load, QStringLiteral("loading the groups")};
};

}
