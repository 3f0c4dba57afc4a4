// The groups of the shelf, to pick one and to change them: a sheet that closes with the BookGroup that was tapped.
#pragma once

#include "base/reload.h"
#include "model/book_group.h"
#include "ui/books/book_group_panel.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class GroupList : public RecordList<BookGroupPtr, &BookGroupFields::groupId> {
public:
    GroupList();

protected:
    // While the user types a group's new name the group stays the same, or the text would be lost.
    BookGroupPtr renewed(const BookGroupPtr& shown, const BookGroupPtr& loaded) const override;
};

class GroupLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* groups READ groups CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // The groups that the shelf doesn't show.
    Q_PROPERTY(bool hidden READ isHidden WRITE setHidden NOTIFY hiddenChanged)
    // The group with which the shelf opens.
    Q_PROPERTY(qint64 shelfGroup READ shelfGroup NOTIFY shelfGroupChanged)

public:
    // Null when the user picked none.
    static Task<BookGroupPtr> choose();

    GroupList* groups() { return &m_groups; }
    Reload* reload() { return &m_reload; }
    bool isHidden() const { return m_hidden; }
    void setHidden(bool hidden);
    qint64 shelfGroup() const;

    Q_INVOKABLE static void openPanel(const QVariant& group) { BookGroupPanel::open(group.value<BookGroupPtr>()); }
    // Names are unique; a taken one is refused with a message.
    Q_INVOKABLE void add(const QString& name);
    Q_INVOKABLE void rename(const QVariant& group, const QString& name);
    // To the place of another one.
    Q_INVOKABLE void move(int from, int to);

signals:
    void hiddenChanged();
    void shelfGroupChanged();

protected:
    void onReady() override;

private:
    PageTask<> load();

    GroupList m_groups;
    bool m_hidden = false;
    Reload m_reload {this, &GroupLogic::load, QStringLiteral("loading the groups")};
};

}
