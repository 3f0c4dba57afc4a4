/*
 * Stores edited sources and feeds, then brings along what refers to them by address or group. The
 * database comes first throughout: a write that fails throws before a preference, a right or an
 * event is touched. A changed address is followed in the chosen sources and on the discovery page,
 * and a group that was renamed, removed or left empty is announced on the event bus.
 */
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

// The preference is set before the event goes out, so a listener that reads it finds the new
// names. Feeds leave it alone.
void announce(const SourceGroupEvent& event)
{
    if (!event.areFeeds)
        PrefsOther::selectedSourceGroups.set(event.renamedIn(PrefsOther::selectedSourceGroups()));
    Event::bus().fire(event);
}

void carryOver(const QString& oldUrl, const QString& url)
{
    QStringList chosen = PrefsOther::selectedSources();
    // The new address takes the old one's place in the list, so the order of the choice stays.
    if (const auto place = chosen.indexOf(oldUrl); place >= 0) {
        chosen[place] = url;
        PrefsOther::selectedSources.set(chosen);
    }
    if (PrefsOther::discovery() == oldUrl)
        PrefsOther::discovery.set(url);
}

// Only the error for a taken address becomes TakenError; every other one goes on as it was thrown.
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

// What no form shows: lists and checks change it.
void copyMarks(const BookSourceFields& from, BookSourceFields& to)
{
    to.customOrder = from.customOrder;
    to.respondTime = from.respondTime;
    to.weight = from.weight;
}
void copyMarks(const RssSourceFields& from, RssSourceFields& to) { to.customOrder = from.customOrder; }

// The source as it is stored now, or as it was when it is gone. An edit that is compared with it stores all that differs, except
// for the marks.
template <typename Fields> Fields withMarksOf(const Fields& before, const QList<Fields>& stored)
{
    Fields now = stored.value(0, before);
    // The marks come from `before`, so those the form passes on untouched show no difference and
    // aren't written. With an order of 3 when the form opened and 7 stored since, the form still
    // brings 3, 3 is compared with 3, and the 7 stays.
    copyMarks(before, now);
    return now;
}

// A group that an edit has left empty has the new name now.
void followGroup(bool areFeeds, const QString& oldName, const QString& name, const QStringList& groups)
{
    // `groups` must be read after the write. If another source is still in the old group, that is
    // among them, and nothing is announced.
    if (!oldName.isEmpty() && !groups.contains(oldName))
        announce({areFeeds, {oldName}, name});
}

}

Task<BookSourceFields> SourceEdits::save(BookSourceFields source, std::optional<BookSourceFields> before, bool isForm)
{
    auto compared = before;
    if (before && isForm)
        compared = withMarksOf(*before, co_await Dbm::bookSource().getAllOf({before->bookSourceUrl}));
    co_await refusingTaken(Dbm::bookSource().update(source, compared));
    // The address as it is stored.
    source.bookSourceUrl = StringExt::uriRemoveTrailingSlash(source.bookSourceUrl);
    if (before)
        SourceRights::carryOver(before->toJson(), source.toJson());
    // Compared without the trailing slash: an edit that only adds one to the stored address moves
    // nothing.
    if (before && before->bookSourceUrl != source.bookSourceUrl)
        carryOver(before->bookSourceUrl, source.bookSourceUrl);
    if (compared && compared->bookSourceGroup != source.bookSourceGroup)
        followGroup(false, compared->bookSourceGroup, source.bookSourceGroup, co_await Dbm::bookSource().getGroups());
    co_return source;
}

Task<> SourceEdits::saveFeed(RssSourceFields feed, std::optional<RssSourceFields> before, bool isForm)
{
    auto compared = before;
    if (before && isForm)
        compared = withMarksOf(*before, co_await Dbm::rssSource().getAllOf({before->sourceUrl}));
    co_await refusingTaken(Dbm::rssSource().update(feed, compared));
    if (before)
        SourceRights::carryOver(before->toJson(), feed.toJson());
    if (compared && compared->sourceGroup != feed.sourceGroup)
        followGroup(true, compared->sourceGroup, feed.sourceGroup, co_await Dbm::rssSource().getGroups());
}

Task<> SourceEdits::renameGroup(QString name, QString newName)
{
    co_await Dbm::bookSource().renameGroup(name, newName);
    announce({false, {name}, newName});
}

Task<> SourceEdits::removeGroups(QStringList names)
{
    co_await Dbm::bookSource().removeGroups(names);
    // An empty new name means that the groups are gone.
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
