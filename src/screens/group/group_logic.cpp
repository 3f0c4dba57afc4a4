/*
 * Lists the groups of the shelf, either the shown or the hidden ones, and adds, renames and sorts
 * them. load() reads the groups and the shelf's books, divides the books among the groups and only
 * then filters the list. Writes go to the database through startForUser(), and GroupEvent and
 * ShelfEvent bring the list up to date. Renaming works together with GroupList: a group whose flag
 * is set keeps its object through a reload until rename() clears the flag.
 */
#include "screens/group/group_logic.h"

#include "base/events.h"
#include "base/screen.h"
#include "base/user_action.h"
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

// A taken name is refused by the table.
Task<> tellIfTaken(Task<qint64> write)
{
    // add() and rename() both go through here. A taken name ends with a message and counts as
    // handled; any other database error is passed on to the caller.
    try {
        co_await write;
    } catch (const store::SqlError& error) {
        if (!error.isTaken())
            throw;
        Screen::shared().toast(Trans::tr(QStringLiteral("group_menu_renameFail")), ToastKind::error);
    }
}

}

GroupList::GroupList()
    : RecordList({{"group", [](const BookGroupPtr& group) { return group; }}, {"groupId", &BookGroupFields::groupId}})
{
}

BookGroupPtr GroupList::renewed(const BookGroupPtr& shown, const BookGroupPtr& loaded) const
{
    // Without the flag the loaded object takes over, and the old one points to it, so whoever
    // still holds the old one can find the new. The comparison keeps an object from becoming its
    // own successor.
    if (!shown->flag) {
        if (loaded != shown)
            shown->successor = loaded;
        return loaded;
    }
    // Only the books are renewed; the rest of the object in view stays as it is.
    shown->setBooks(loaded->books());
    return shown;
}

Task<BookGroupPtr> GroupLogic::choose()
{
    const QVariant chosen = co_await Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Screens/GroupPage.qml"), {}, nullptr, std::make_unique<GroupLogic>()});
    // An empty result holds no group and converts to a null pointer.
    co_return chosen.value<BookGroupPtr>();
}

void GroupLogic::onReady()
{
    m_reload.now();
    follow<GroupEvent>([this](const GroupEvent&) { m_reload.soon(); });
    follow<ShelfEvent>([this](const ShelfEvent&) { m_reload.soon(); });
    // Only the mark of the opening group changes here, so no reload is needed.
    keep(PrefsOther::shelfGroup.onChange([this] { emit shelfGroupChanged(); }));
}

void GroupLogic::setHidden(bool hidden)
{
    if (hidden == m_hidden)
        return;
    m_hidden = hidden;
    emit hiddenChanged();
    m_reload.now();
}

qint64 GroupLogic::shelfGroup() const { return PrefsOther::shelfGroup(); }

void GroupLogic::add(const QString& name)
{
    // load() keeps the groups whose show equals !m_hidden, and the same value is passed on here.
    if (!name.isEmpty())
        startForUser(tellIfTaken(Dbm::group().add(name, !m_hidden)), QStringLiteral("group_add"));
}

void GroupLogic::rename(const QVariant& group, const QString& name)
{
    const auto renamed = group.value<BookGroupPtr>();
    // Cleared before the name is checked, so that editing also ends when the name is empty or
    // unchanged and nothing is written.
    renamed->flag = false;
    const QString newName = name.trimmed();
    if (!newName.isEmpty() && newName != renamed->groupName)
        startForUser(tellIfTaken(Dbm::group().rename(renamed->groupId, newName)), QStringLiteral("group_menu_rename"));
}

void GroupLogic::move(int from, int to)
{
    QList<BookGroupPtr> groups = m_groups.records();
    // Only groups with an id above 0 can be moved, and only to the place of another such group.
    // Rows out of range are refused as well.
    const auto isOwn = [&](int place) { return place >= 0 && place < groups.size() && groups[place]->groupId > 0; };
    if (from == to || !isOwn(from) || !isOwn(to))
        return;
    groups.move(from, to);
    // Shows the new order at once, without waiting for the database.
    m_groups.setRecords(groups);
    // arrange() gets the ids of all movable groups in their new order, not just the one that
    // moved.
    QList<qint64> own;
    for (const BookGroupPtr& group : std::as_const(groups)) {
        if (group->groupId > 0)
            own.append(group->groupId);
    }
    // The page may be closed before the callback runs; the QPointer is null then and no reload is
    // tried.
    startForUser(Dbm::group().arrange(own), QStringLiteral("group_move"), [self = QPointer(this)] {
        if (self)
            self->m_reload.now();
    });
}

PageTask<> GroupLogic::load()
{
    // Where the books of hidden groups lie counts for the others too.
    auto groups = m_hidden ? co_await Dbm::group().gets(false) : co_await Dbm::group().gets(std::nullopt, true);
    BookFetch fetch;
    fetch.shelf = true;
    const auto books = co_await Dbm::book().gets(fetch);
    BookUtils::divideBooksToGroups(books, groups);
    // Has to follow the dividing, which needs the hidden groups too. The group of finished books
    // also goes when its preference is off.
    groups.removeIf([&](const BookGroupPtr& group) {
        return group->show == m_hidden || (group->groupId == PresetGroup::finished && !PrefsSystem::hasReadGroup());
    });
    m_groups.setRecords(groups);
}

}
