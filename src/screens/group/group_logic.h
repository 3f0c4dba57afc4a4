// The groups of the shelf, to pick one and to change them: a sheet that closes with the BookGroup that was tapped.
#pragma once

#include "base/task.h"
#include "model/book_group.h"
#include "ui/books/book_group_panel.h"
#include "ui/navigation/logic.h"

namespace reader {

class GroupLogic : public Logic {
    Q_OBJECT
    // What is listed: a BookGroup each.
    Q_PROPERTY(QVariantList groups READ groups NOTIFY groupsChanged)
    Q_PROPERTY(bool loaded MEMBER m_loaded NOTIFY groupsChanged)
    // The groups that the shelf doesn't show.
    Q_PROPERTY(bool hidden READ isHidden WRITE setHidden NOTIFY hiddenChanged)
    // The group with which the shelf opens.
    Q_PROPERTY(qint64 shelfGroup READ shelfGroup NOTIFY groupsChanged)

public:
    // Null when the user picked none.
    static Task<BookGroupPtr> choose();

    QVariantList groups() const;
    bool isHidden() const { return m_hidden; }
    void setHidden(bool hidden);
    qint64 shelfGroup() const;

    Q_INVOKABLE static qint64 idOf(const QVariant& group) { return group.value<BookGroupPtr>()->groupId; }
    Q_INVOKABLE static void openPanel(const QVariant& group) { BookGroupPanel::open(group.value<BookGroupPtr>()); }
    void reload() override { runLoad(load(this), QStringLiteral("loading the groups")); }
    // Names are unique; a taken one is refused with a message.
    Q_INVOKABLE void add(const QString& name);
    Q_INVOKABLE void rename(const QVariant& group, const QString& name);
    // To the place of another one.
    Q_INVOKABLE void move(int from, int to);

signals:
    void groupsChanged();
    void hiddenChanged();

protected:
    void onReady() override;

private:
    static Task<> load(QPointer<GroupLogic> self);

    QList<BookGroupPtr> m_groups;
    bool m_loaded = false;
    bool m_hidden = false;
};

}
