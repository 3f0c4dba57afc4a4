#include "screens/shelf/shelf_logic.h"

#include "base/events.h"
#include "base/my_progress.h"
#include "screens/group/group_logic.h"
#include "screens/home/home_logic.h"
#include "settings/prefs_system.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "ui/books/book_panel.h"

#include <algorithm>

namespace reader {

namespace {

using namespace std::chrono_literals;

constexpr qint64 allBooks = -1;
constexpr qint64 readBooks = -2;

}

ShelfLogic::ShelfLogic() : m_reloads(200ms, 2s) { }

void ShelfLogic::onInit()
{
    m_groupId = PrefsOther::shelfGroup();
    connect(&m_filter, &ShelfFilter::changed, this, &ShelfLogic::reloadSoon);
}

void ShelfLogic::onReady()
{
    reload();
    follow<ShelfEvent>([this](const ShelfEvent&) { reloadSoon(); });
    follow<GroupEvent>([this](const GroupEvent&) { reloadSoon(); });
    follow<FileEvent>([this](const FileEvent& event) {
        if (event.data == ImportType::book)
            reloadSoon();
    });
    const auto resort = [this] { reload(); };
    keep(PrefsOther::collation.onChange(resort));
    keep(PrefsSystem::hasReadGroup.onChange(resort));
    keep(PrefsSystem::hideReadInNormalGroup.onChange(resort));
    // The default group was set in the list of groups.
    keep(PrefsOther::shelfGroup.onChange([this] {
        if (PrefsOther::shelfGroup() != m_groupId)
            show(PrefsOther::shelfGroup());
    }));
}

void ShelfLogic::setInSight(bool inSight)
{
    m_inSight = inSight;
    if (inSight && m_stale)
        reload();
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
    return int(current - m_groups.begin());
}

void ShelfLogic::setKeyword(const QString& keyword)
{
    if (keyword == m_keyword)
        return;
    m_keyword = keyword;
    emit keywordChanged();
    reload();
}

double ShelfLogic::upgrade() const
{
    const bool runs = Dbm::dataDatabase()->migrating().value() || Dbm::contentDatabase()->migrating().value();
    return runs && m_upgrade ? m_upgrade->progress() : -1;
}

void ShelfLogic::showGroup(int index)
{
    if (index < 0 || index >= m_groups.size())
        return;
    const qint64 id = m_groups[index]->groupId;
    show(id);
    if (PrefsOther::defaultLastGroup())
        PrefsOther::shelfGroup.set(id);
}

void ShelfLogic::show(qint64 groupId)
{
    m_groupId = groupId;
    emit groupsChanged();
    reload();
}

void ShelfLogic::chooseGroup()
{
    start(
        [](QPointer<ShelfLogic> self) -> Task<> {
            const BookGroupPtr group = co_await GroupLogic::choose();
            if (self && group)
                self->show(group->groupId);
        }(this),
        QStringLiteral("choosing a group"));
}

void ShelfLogic::update()
{
    QList<BookPtr> books = m_books.books();
    for (const BookGroupPtr& group : m_groups) {
        if (!group->enableRefresh)
            books.removeIf([&](const BookPtr& book) { return book->group == group->groupId; });
    }
    m_updater.update(books, QString::number(m_groupId));
}

void ShelfLogic::openPanel(const QVariant& book) { BookPanel::open(book.value<BookPtr>()); }

void ShelfLogic::openDrawer() { HomeLogic::openDrawer(); }

BookFetch ShelfLogic::generateGookFetch() const
{
    BookFetch fetch;
    fetch.collation = PrefsOther::collation();
    fetch.shelf = true;
    fetch.group = m_groupId;
    if (PrefsSystem::hasReadGroup() && PrefsSystem::hideReadInNormalGroup())
        fetch.finished = false;
    if (m_groupId < 0) {
        fetch.excludeGroups = m_hiddenGroups;
        fetch.finished = m_groupId == readBooks ? std::optional(true) : std::nullopt;
    }
    return fetch;
}

void ShelfLogic::reload()
{
    m_stale = !m_inSight;
    if (!m_stale)
        runLoad(m_reloads.immediate([self = QPointer(this)] { return load(self); }), QStringLiteral("loading the shelf"));
}

void ShelfLogic::reloadSoon()
{
    m_stale = !m_inSight;
    if (!m_stale)
        runLoad(m_reloads.run([self = QPointer(this)] { return load(self); }), QStringLiteral("loading the shelf"));
}

Task<> ShelfLogic::load(QPointer<ShelfLogic> self)
{
    if (!self)
        co_return;
    self->followUpgrades();
    const int load = ++self->m_load;
    const auto isCurrent = [&] { return self && self->m_load == load; };

    auto groups = co_await Dbm::group().gets(true, true);
    const auto hidden = co_await Dbm::group().gets(false);
    if (!isCurrent())
        co_return;
    if (!PrefsSystem::hasReadGroup())
        groups.removeIf([](const BookGroupPtr& group) { return group->groupId == readBooks; });
    self->m_hiddenGroups.clear();
    for (const BookGroupPtr& group : hidden)
        self->m_hiddenGroups.append(group->groupId);
    self->m_groups = groups;
    // The group may be gone.
    if (self->group() == groups.size())
        self->m_groupId = allBooks;
    self->m_filter.setGroups(groups);
    emit self->groupsChanged();

    BookFetch fetch = self->generateGookFetch();
    if (!self->m_keyword.isEmpty()) {
        fetch.name = self->m_keyword;
        fetch.group = allBooks;
        fetch.excludeGroups = self->m_hiddenGroups;
        fetch.finished = std::nullopt;
    }
    self->m_filter.applyTo(fetch);
    const auto books = co_await Dbm::book().gets(fetch);
    if (!isCurrent())
        co_return;
    self->m_books.setBooks(books);
    if (std::exchange(self->m_loading, false))
        emit self->loadingChanged();
}

void ShelfLogic::followUpgrades()
{
    const auto databases = {Dbm::dataDatabase(), Dbm::contentDatabase()};
    if (m_upgrade && std::ranges::equal(databases, m_upgrade->children(), {}, [](const auto& d) { return d->progress(); }))
        return;
    const auto changed = [self = QPointer(this)] {
        if (self)
            emit self->upgradeChanged();
    };
    m_upgrade = std::make_shared<MyProgress>();
    m_migrating.clear();
    for (const auto& database : databases) {
        m_upgrade->addChild(database->progress());
        database->progress()->setOnChange(changed);
        m_migrating.push_back(database->migrating().addNotifier(changed));
    }
}

}
