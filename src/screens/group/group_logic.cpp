#include "screens/group/group_logic.h"

#include "base/events.h"
#include "base/screen.h"
#include "books/book_utils.h"
#include "settings/prefs_other.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

constexpr qint64 readBooks = -2;

void refuseName() { Screen::shared().toast(Trans::tr(QStringLiteral("group_menu_renameFail")), ToastKind::error); }

Task<> addGroup(QString name, bool show)
{
    // A taken name is refused by the table.
    try {
        co_await Dbm::group().add(name, show);
    } catch (const std::exception&) {
        refuseName();
    }
}

Task<> renameGroup(BookGroupPtr group, QString name)
{
    const QString old = std::exchange(group->groupName, name);
    try {
        co_await Dbm::group().update(group);
    } catch (const std::exception&) {
        group->groupName = old;
        refuseName();
    }
}

}

Task<BookGroupPtr> GroupLogic::choose()
{
    const QVariant chosen = co_await Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Screens/GroupPage.qml"), {}, nullptr, std::make_unique<GroupLogic>()});
    co_return chosen.value<BookGroupPtr>();
}

void GroupLogic::onReady()
{
    reload();
    follow<GroupEvent>([this](const GroupEvent&) { reload(); });
    follow<ShelfEvent>([this](const ShelfEvent&) { reload(); });
}

QVariantList GroupLogic::groups() const
{
    QVariantList groups;
    for (const BookGroupPtr& group : m_groups)
        groups.append(QVariant::fromValue(group));
    return groups;
}

void GroupLogic::setHidden(bool hidden)
{
    if (hidden == m_hidden)
        return;
    m_hidden = hidden;
    emit hiddenChanged();
    reload();
}

qint64 GroupLogic::shelfGroup() const { return PrefsOther::shelfGroup(); }

void GroupLogic::add(const QString& name)
{
    if (!name.isEmpty())
        start(addGroup(name, !m_hidden), QStringLiteral("adding a group"));
}

void GroupLogic::rename(const QVariant& group, const QString& name)
{
    const auto renamed = group.value<BookGroupPtr>();
    renamed->flag = false;
    const QString newName = name.trimmed();
    if (!newName.isEmpty() && newName != renamed->groupName)
        start(renameGroup(renamed, newName), QStringLiteral("renaming a group"));
}

void GroupLogic::move(int from, int to)
{
    const auto isOwn = [this](int place) { return place >= 0 && place < m_groups.size() && m_groups[place]->groupId > 0; };
    if (from == to || !isOwn(from) || !isOwn(to))
        return;
    m_groups.move(from, to);
    emit groupsChanged();
    // The first has the highest order.
    QList<BookGroupPtr> own;
    for (const BookGroupPtr& group : m_groups) {
        if (group->groupId > 0)
            own.append(group);
    }
    for (qsizetype i = 0; i < own.size(); ++i)
        own[i]->order = own.size() - i;
    start(Dbm::group().upsertAll(own), QStringLiteral("ordering the groups"));
}

Task<> GroupLogic::load(QPointer<GroupLogic> self)
{
    const bool hidden = self->m_hidden;
    // Where the books of hidden groups lie counts for the others too.
    auto groups = hidden ? co_await Dbm::group().gets(false) : co_await Dbm::group().gets(std::nullopt, true);
    BookFetch fetch;
    fetch.shelf = true;
    const auto books = co_await Dbm::book().gets(fetch);
    if (!self || self->m_hidden != hidden)
        co_return;
    BookUtils::divideBooksToGroups(books, groups);
    groups.removeIf([&](const BookGroupPtr& group) {
        return group->show == hidden || (group->groupId == readBooks && !PrefsSystem::hasReadGroup());
    });
    self->m_groups = groups;
    self->m_loaded = true;
    emit self->groupsChanged();
}

}
