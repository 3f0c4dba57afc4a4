/*
 * Keeps the shelf's books in line with the group in view, the search, the filter and the
 * preferences. Changes to these end in loadNow or loadSoon, which run load through m_reload or,
 * out of sight, only mark the shelf as stale until setInSight makes up for it. load first fetches
 * the groups and settles which one is in view, then builds the query from group, keyword and
 * filter, in that order, and hands the result to m_books. It runs as a coroutine, so m_groupId and
 * m_groups are settled before the books arrive.
 */
#include "screens/shelf/shelf_logic.h"

#include "base/events.h"
#include "base/my_progress.h"
#include "books/book_on_read.h"
#include "books/long_job.h"
#include "screens/group/group_logic.h"
#include "settings/prefs_system.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "ui/books/book_panel.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/navigation/navigator.h"

#include <algorithm>

namespace reader {

void ShelfLogic::onInit()
{
    m_groupId = PrefsOther::shelfGroup();
    connect(&m_filter, &ShelfFilter::changed, this, &ShelfLogic::loadSoon);
}

void ShelfLogic::onReady()
{
    loadNow();
    start(m_notice.load(), QStringLiteral("loading the notices"));
    follow<ShelfEvent>([this](const ShelfEvent&) { loadSoon(); });
    follow<GroupEvent>([this](const GroupEvent&) { loadSoon(); });
    follow<FileEvent>([this](const FileEvent& event) {
        if (event.data == ImportType::book)
            loadSoon();
    });
    // Preset groups have other names then.
    follow<LanguageEvent>([this](const LanguageEvent&) { loadSoon(); });
    const auto resort = [this] { loadNow(); };
    keep(PrefsOther::collation.onChange(resort));
    keep(PrefsSystem::hasReadGroup.onChange(resort));
    keep(PrefsSystem::hideReadInNormalGroup.onChange(resort));
    // The default group was set in the list of groups.
    keep(PrefsOther::shelfGroup.onChange([this] {
        // open() stores the group after show() has set m_groupId, so its own change finds both
        // equal and doesn't load twice.
        if (PrefsOther::shelfGroup() != m_groupId)
            show(PrefsOther::shelfGroup());
    }));
}

QVariantList ShelfLogic::jobs()
{
    return {QVariant::fromValue<QObject*>(m_updater.job()), QVariant::fromValue<QObject*>(&BookOnRead::exportJob())};
}

void ShelfLogic::setInSight(bool inSight)
{
    m_inSight = inSight;
    // However many changes came while out of sight, one load makes up for them. m_inSight is set
    // before it, so loadNow clears the mark.
    if (inSight && m_stale)
        loadNow();
}

QStringList ShelfLogic::groups() const
{
    QStringList names;
    for (const BookGroupPtr& group : m_groups)
        names.append(group->groupName);
    return names;
}

int ShelfLogic::group() const
{
    const auto current
        = std::ranges::find_if(m_groups, [this](const BookGroupPtr& group) { return group->groupId == m_groupId; });
    // For a group that isn't listed this is the number of groups, one past the last; load() relies
    // on that.
    return int(current - m_groups.begin());
}

void ShelfLogic::setKeyword(const QString& keyword)
{
    if (keyword == m_keyword)
        return;
    m_keyword = keyword;
    emit keywordChanged();
    loadNow();
}

double ShelfLogic::upgrade() const
{
    const bool runs = Dbm::dataDatabase()->migrating().value() || Dbm::contentDatabase()->migrating().value();
    // Before the first load there is no m_upgrade, and so no progress to tell.
    return runs && m_upgrade ? m_upgrade->progress() : -1;
}

void ShelfLogic::showGroup(int index)
{
    if (index < 0 || index >= m_groups.size())
        return;
    open(*m_groups[index]);
}

void ShelfLogic::showAll()
{
    emit allWanted();
    show(PresetGroup::all);
}

void ShelfLogic::open(const BookGroup& group)
{
    show(group.groupId);
    // A hidden group is shown but not remembered as the default. This must follow show(), or the
    // watch on the preference would show the group a first time.
    if (group.show && PrefsOther::defaultLastGroup())
        PrefsOther::shelfGroup.set(group.groupId);
}

void ShelfLogic::show(qint64 groupId)
{
    m_groupId = groupId;
    // Announced before the load, so that the tab changes at once and doesn't wait for the books.
    emit groupsChanged();
    loadNow();
}

void ShelfLogic::chooseGroup() { start(showChosenGroup(), QStringLiteral("choosing a group")); }

PageTask<> ShelfLogic::showChosenGroup()
{
    if (const BookGroupPtr group = co_await GroupLogic::choose())
        open(*group);
}

void ShelfLogic::update()
{
    QList<BookPtr> books = m_books.books();
    // A group that isn't to be refreshed keeps its books out of the update, even when they are in
    // view through another group.
    for (const BookGroupPtr& group : m_groups) {
        if (!group->enableRefresh)
            books.removeIf([&](const BookPtr& book) { return book->group == group->groupId; });
    }
    m_updater.update(books, QString::number(m_groupId));
}

void ShelfLogic::openPanel(const QVariant& book) { BookPanel::open(book.value<BookPtr>()); }

void ShelfLogic::openFilter()
{
    Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Screens/ShelfFilterSheet.qml"), {{"filter", QVariant::fromValue(&m_filter)}}});
}

void ShelfLogic::openLayout() { Navigator::shared().show(Route::Sheet, {QStringLiteral("Screens/ShelfLayoutSheet.qml")}); }

Actions ShelfLogic::menu()
{
    // Only the pointer is captured, so the route must be a literal, which lives as long as the
    // program.
    const auto goTo = [](const char* route) { return [route] { Navigator::shared().open(QString::fromLatin1(route)); }; };
    return {
        {"empty_button_book", "library_add", [] { ImportDialog::open({ImportType::book}); }},
        {"shelf_addSource", "travel_explore", goTo("/source")},
        {"shelf_update", "refresh", [this] { update(); }},
        {"shelf_manage", "checklist", [this] { m_editor.setActive(true); }},
        {"group_manage", "folder_open", [this] { chooseGroup(); }},
        {"shelf_layout_title", "tune", [this] { openLayout(); }},
        {"shelf_readHistory", "history", goTo("/mine/read_history")},
        {"shelf_wlanManage", "wifi", goTo("/wlan")},
    };
}

BookFetch ShelfLogic::generateGookFetch() const
{
    BookFetch fetch;
    fetch.collation = PrefsOther::collation();
    fetch.shelf = true;
    fetch.group = m_groupId;
    // No other group shows the read books of a hidden one.
    if (PrefsSystem::hasReadGroup() && PrefsSystem::hideReadInNormalGroup() && !m_hiddenGroups.contains(m_groupId))
        fetch.finished = false;
    // A negative id replaces the limit set above: the group of finished books asks for those
    // alone, the other presets take both kinds. Both leave out the books of hidden groups.
    if (m_groupId < 0) {
        fetch.excludeGroups = m_hiddenGroups;
        fetch.finished = m_groupId == PresetGroup::finished ? std::optional(true) : std::nullopt;
    }
    return fetch;
}

void ShelfLogic::loadNow()
{
    // Out of sight this only leaves the mark; in sight it clears an earlier one, since the load
    // covers it.
    m_stale = !m_inSight;
    if (!m_stale)
        m_reload.now();
}

void ShelfLogic::loadSoon()
{
    m_stale = !m_inSight;
    if (!m_stale)
        m_reload.soon();
}

PageTask<> ShelfLogic::load()
{
    // Before the first wait, so that a running upgrade can be followed while the queries are under
    // way.
    followUpgrades();
    auto groups = co_await Dbm::group().gets(true, true);
    const auto hidden = co_await Dbm::group().gets(false);
    if (!PrefsSystem::hasReadGroup())
        groups.removeIf([](const BookGroupPtr& group) { return group->groupId == PresetGroup::finished; });
    // The filter gets the groups before a hidden one is added below, so it doesn't offer that one.
    m_filter.setGroups(groups);
    m_hiddenGroups.clear();
    for (const BookGroupPtr& group : hidden) {
        m_hiddenGroups.append(group->groupId);
        // While it is open it has a tab like the others.
        if (group->groupId == m_groupId)
            groups.append(group);
    }
    m_groups = groups;
    // The group may be gone.
    if (group() == groups.size())
        m_groupId = PresetGroup::all;
    // Only now, since the names and the place of the group share this signal and m_groupId may
    // just have changed.
    emit groupsChanged();

    BookFetch fetch = generateGookFetch();
    // A search leaves the group in view: with group 5 open, a keyword looks through all groups but
    // the hidden ones, for finished and unfinished books alike.
    if (!m_keyword.isEmpty()) {
        fetch.name = m_keyword;
        fetch.group = PresetGroup::all;
        fetch.excludeGroups = m_hiddenGroups;
        fetch.finished = std::nullopt;
    }
    // After the search, so that a group chosen in the filter narrows that as well.
    m_filter.applyTo(fetch);
    const auto books = co_await Dbm::book().gets(fetch);
    const std::tuple wanted(m_groupId, m_keyword, fetch.collation);
    // A load that only brings changed books leaves the three values equal, and the view keeps its
    // place. The filter isn't among them, so another choice there doesn't send the view to its
    // top.
    if (std::exchange(m_shown, wanted) != wanted)
        emit begunAnew();
    // Making the tiles anew would take several frames.
    m_books.setRecords(books, true);
}

void ShelfLogic::followUpgrades()
{
    const auto databases = {Dbm::dataDatabase(), Dbm::contentDatabase()};
    // Each load comes here, so nothing is done while the databases still have the progress objects
    // that m_upgrade has joined.
    if (m_upgrade && std::ranges::equal(databases, m_upgrade->children(), {}, [](const auto& d) { return d->progress(); }))
        return;
    // The databases' progress objects keep this callback and may call it when the shelf is gone,
    // hence the guarded pointer.
    const auto changed = [self = QPointer(this)] {
        if (self)
            emit self->upgradeChanged();
    };
    m_upgrade = std::make_shared<MyProgress>();
    // A QPropertyNotifier ends its watch when it is destroyed: clearing the list drops the old
    // watches, and the new ones must be kept in it to work.
    m_migrating.clear();
    for (const auto& database : databases) {
        m_upgrade->addChild(database->progress());
        database->progress()->setOnChange(changed);
        m_migrating.push_back(database->migrating().addNotifier(changed));
    }
}

}
