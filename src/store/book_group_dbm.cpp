/*
 * Reads and changes the shelf's groups, the rows of book_groups, and moves books between them
 * through the "group" column of books. A method hands its statement or closure to the shared
 * database and returns the task, with a GroupEvent where it writes. Where groups and their books
 * must agree, as in restoreAll, rename and removeGroups, the statements share one transaction.
 * Preset groups are never stored here; gets adds them to the result on request.
 */
#include "store/book_group_dbm.h"

#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/tables.h"

namespace reader {

using namespace store;

namespace {

BookGroupPtr preset(qint64 id, const char* name)
{
    return BookGroup::empty()->copyWith(id, Trans::tr(QString::fromLatin1(name)));
}

// Say A has id 3 and B id 5 here, and A comes with id 5. B's row is deleted and inserted again,
// and its books follow to the id that insert returns. Then A is written under 5 and its books move
// from 3 to 5. If B's books moved last, they could no longer be told from A's.
void restore(Connection& c, const BookGroupFields& group)
{
    const auto moveBooks
        = [&](qint64 from, qint64 to) { c.execute("UPDATE books SET \"group\" = ? WHERE \"group\" = ?", to, from); };
    // Both rows are read before any write, because replacing by name below drops the old row and
    // with it the id its books still have.
    const auto same = c.selectOne(tables::bookGroups, where("group_name = ?", group.groupName));
    const auto other = c.selectOne(tables::bookGroups, where("group_id = ? AND group_name <> ?", group.groupId, group.groupName));
    if (other) {
        // The row goes first, as its name is taken while it stands.
        c.delete_(tables::bookGroups, where("group_id = ?", group.groupId));
        moveBooks(group.groupId, c.insert(tables::bookGroups, *other));
    }
    c.insertOrReplace(tables::bookGroups, group);
    if (same && same->groupId != group.groupId)
        moveBooks(same->groupId, group.groupId);
}

}

Task<BookGroupDbm::Groups> BookGroupDbm::gets(std::optional<bool> show, bool withPreset) const
{
    // The copy keeps the database alive across the suspensions below, even if this object is gone
    // by then.
    const auto database = m_database;
    auto groups = co_await database->run([=](Connection& c) {
        return c.select<BookGroup>(tables::bookGroups, (show ? where("show = ?", *show) : Sql()) + orderBy("\"order\" DESC"));
    });
    if (!withPreset)
        co_return groups;

    BookFetch finished;
    finished.finished = true;
    const auto finishedCount = co_await BookDbm(database).total(finished);
    // Asked before any preset is added, so it means the user's own groups. Without them, but with
    // two finished books, the result is "all" and "finished" only.
    if (!groups.isEmpty())
        groups += preset(PresetGroup::none, "group_ungrouped");
    if (finishedCount > 0)
        groups += preset(PresetGroup::finished, "group_read");
    groups.prepend(preset(PresetGroup::all, "group_all"));
    co_return groups;
}

Task<BookGroupPtr> BookGroupDbm::getById(qint64 groupId) const
{
    return m_database->run(
        [=](Connection& c) { return c.selectOne<BookGroup>(tables::bookGroups, where("group_id = ?", groupId)); });
}

Task<qint64> BookGroupDbm::add(QString name, bool show) const
{
    return m_database->run(
        [=](Connection& c) { return c.insert(tables::bookGroups, BookGroupFields {.groupName = name, .show = show}); },
        GroupEvent {});
}

Task<> BookGroupDbm::upsertAll(Groups groups) const
{
    QList<BookGroupFields> rows;
    for (const auto& group : groups)
        rows += *group;
    return m_database->run([=](Connection& c) { c.insertOrReplace(tables::bookGroups, rows); }, GroupEvent {});
}

Task<> BookGroupDbm::restoreAll(Groups groups) const
{
    return m_database->run(
        [=](Connection& c) {
            c.transaction([&] {
                for (const auto& group : groups)
                    restore(c, *group);
            });
        },
        GroupEvent {});
}

Task<> BookGroupDbm::addMissing(Groups groups) const
{
    return m_database->run(
        [=](Connection& c) {
            c.transaction([&] {
                for (const auto& group : groups) {
                    // Asked anew for each group, so of two incoming groups with one name only the
                    // first is added.
                    if (!c.exists(tables::bookGroups, where("group_name = ?", group->groupName)))
                        c.insert(tables::bookGroups, *group);
                }
            });
        },
        GroupEvent {});
}

Task<qint64> BookGroupDbm::rename(qint64 groupId, QString name) const
{
    return m_database->run(
        [=](Connection& c) {
            // The count returned is that of the groups, not of the books.
            return c.transaction([&] {
                // Lists of books, and a damaged library, find the group by the name in its books.
                c.execute("UPDATE books SET custom_tag = ? WHERE \"group\" = ?", name, groupId);
                return c.execute("UPDATE book_groups SET group_name = ? WHERE group_id = ?", name, groupId);
            });
        },
        GroupEvent {});
}

Task<qint64> BookGroupDbm::show(qint64 groupId, bool visible) const
{
    return m_database->execute({"UPDATE book_groups SET show = ? WHERE group_id = ?", visible, groupId}, GroupEvent {});
}

Task<> BookGroupDbm::arrange(QList<qint64> ids) const
{
    return m_database->run(
        [=](Connection& c) {
            c.transaction([&] {
                // The first has the highest order.
                qint64 order = ids.size();
                // Three ids get the orders 3, 2 and 1, which gets then reads from the highest
                // down. Groups that aren't in the list keep the order they had.
                for (const qint64 id : ids)
                    c.execute("UPDATE book_groups SET \"order\" = ? WHERE group_id = ?", order--, id);
            });
        },
        GroupEvent {});
}

Task<qint64> BookGroupDbm::changeCover(BookGroupPtr group, QString cover) const
{
    // The caller's object changes at once, before the write is done, so the group must not be
    // null.
    group->cover = cover;
    return m_database->execute({"UPDATE book_groups SET cover = ? WHERE group_id = ?", cover, group->groupId}, GroupEvent {});
}

Task<qint64> BookGroupDbm::removeById(qint64 groupId) const
{
    return m_database->execute({"DELETE FROM book_groups WHERE group_id = ?", groupId}, GroupEvent {});
}

Task<qint64> BookGroupDbm::removeGroups(QList<qint64> ids) const
{
    return m_database->run(
        [=](Connection& c) {
            return c.transaction([&] {
                // Group 0 stands for no group. The books are released together with the deletion,
                // so none is left pointing at a group that is gone.
                c.execute("UPDATE books SET \"group\" = 0 WHERE \"group\" IN ?", ids);
                return c.execute("DELETE FROM book_groups WHERE group_id IN ?", ids);
            });
        },
        GroupEvent {});
}

}
