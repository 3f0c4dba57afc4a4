#include "books/import/source_edits.h"

#include "base/events.h"
#include "base/string_ext.h"
#include "rules/source_rights.h"
#include "settings/prefs_other.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/rss_source_dbm.h"

namespace reader {

namespace {

void announce(const SourceGroupEvent& event)
{
    if (!event.areFeeds)
        PrefsOther::selectedSourceGroups.set(event.renamedIn(PrefsOther::selectedSourceGroups()));
    Event::bus().fire(event);
}

void carryOver(const QString& oldUrl, const QString& url)
{
    QStringList chosen = PrefsOther::selectedSources();
    if (const auto place = chosen.indexOf(oldUrl); place >= 0) {
        chosen[place] = url;
        PrefsOther::selectedSources.set(chosen);
    }
    if (PrefsOther::discovery() == oldUrl)
        PrefsOther::discovery.set(url);
}

Task<> refusingTaken(Task<> write)
{
    try {
        co_await write;
    } catch (const store::SqlError& error) {
        if (error.isTaken())
            throw SourceEdits::TakenError(error.message());
        throw;
    }
}

// A group that an edit has left empty has the new name now.
void followGroup(bool areFeeds, const QString& oldName, const QString& name, const QStringList& groups)
{
    if (!oldName.isEmpty() && !groups.contains(oldName))
        announce({areFeeds, {oldName}, name});
}

}

Task<BookSourceFields> SourceEdits::save(BookSourceFields source, std::optional<BookSourceFields> before)
{
    co_await refusingTaken(Dbm::bookSource().update(source, before));
    // The address as it is stored.
    source.bookSourceUrl = StringExt::uriRemoveTrailingSlash(source.bookSourceUrl);
    if (before)
        SourceRights::carryOver(before->toJson(), source.toJson());
    if (before && before->bookSourceUrl != source.bookSourceUrl)
        carryOver(before->bookSourceUrl, source.bookSourceUrl);
    if (before && before->bookSourceGroup != source.bookSourceGroup)
        followGroup(false, before->bookSourceGroup, source.bookSourceGroup, co_await Dbm::bookSource().getGroups());
    co_return source;
}

Task<> SourceEdits::saveFeed(RssSourceFields feed, std::optional<RssSourceFields> before)
{
    co_await refusingTaken(Dbm::rssSource().update(feed, before));
    if (before)
        SourceRights::carryOver(before->toJson(), feed.toJson());
    if (before && before->sourceGroup != feed.sourceGroup)
        followGroup(true, before->sourceGroup, feed.sourceGroup, co_await Dbm::rssSource().getGroups());
}

Task<> SourceEdits::renameGroup(QString name, QString newName)
{
    co_await Dbm::bookSource().renameGroup(name, newName);
    announce({false, {name}, newName});
}

Task<> SourceEdits::removeGroups(QStringList names)
{
    co_await Dbm::bookSource().removeGroups(names);
    announce({false, names, {}});
}

Task<> SourceEdits::renameFeedGroup(QString name, QString newName)
{
    co_await Dbm::rssSource().renameGroup(name, newName);
    announce({true, {name}, newName});
}

Task<> SourceEdits::removeFeedGroups(QStringList names)
{
    co_await Dbm::rssSource().removeGroups(names);
    announce({true, names, {}});
}

}
