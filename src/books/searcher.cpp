/*
 * Asks many book sources for a keyword and groups their hits while they come in. start and reload
 * both lead to begin, which ends the former run and lets choose find the sources; search then
 * deals out the stored hits and queues the sources that had none. Each searchIn hands its hits to
 * dealResults, which files them in m_hits and pauses the queue once there are enough. A cancel
 * token for each run keeps late answers out of the next one, and the signal `updated` tells of
 * changes.
 */
#include "books/searcher.h"

#include "base/screen.h"
#include "base/string_ext.h"
#include "books/simple_open_cc.h"
#include "rules/source_hosts.h"
#include "rules/source_http.h"
#include "settings/prefs_network.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/search_book_dbm.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// The end is exclusive in isIn: 95 belongs to the first range, and a score of 100 to none.
constexpr Searcher::Range kRanges[] = {{95, 100}, {90, 95}, {80, 90}, {70, 80}, {0, 70}};
// So many times as many books as exact hits end a stretch of the search.
constexpr qint64 kBooksForAHit = 50;

// Some sites know both scripts, and answer in theirs.
QString comparable(const QString& name) { return SimpleOpenCC::inOneScript(StringExt::clean(name)); }

// Cut off, not rounded: a match of 0.948 scores 94.
int scoreOf(const QString& keyword, const QString& name) { return int(100 * StringExt::matchScore(keyword, name)); }

bool isIn(Searcher::Range range, int score) { return range.start <= score && score < range.end; }

QStringList urlsOf(const QList<BookSourcePtr>& sources)
{
    QStringList urls;
    for (const BookSourcePtr& source : sources)
        urls.append(source->bookSourceUrl);
    return urls;
}

// Those whose address is in the set, or is not.
QList<BookSourcePtr> filtered(const QList<BookSourcePtr>& sources, const QSet<QString>& urls, bool contained)
{
    QList<BookSourcePtr> result;
    for (const BookSourcePtr& source : sources) {
        if (urls.contains(source->bookSourceUrl) == contained)
            result.append(source);
    }
    return result;
}

// The stored hits of these sources, with the marks that the sources have by now.
QList<SearchBook> fromSources(const QList<SearchBook>& rows, const QList<BookSourcePtr>& sources)
{
    QHash<QString, BookSourcePtr> byUrl;
    for (const BookSourcePtr& source : sources)
        byUrl[source->bookSourceUrl] = source;
    QList<SearchBook> result;
    for (SearchBook row : rows) {
        // Hits of sources that aren't asked this time are left out.
        if (const BookSourcePtr source = byUrl.value(row.origin)) {
            row.sourceWeight = source->weight;
            row.respondTime = source->respondTime;
            result.append(row);
        }
    }
    return result;
}

QSet<QString> setOf(const QStringList& texts) { return {texts.begin(), texts.end()}; }

// The hits of earlier searches; none when they are no longer wanted.
Task<QList<SearchBook>> cachedHits(QString keyword, bool cleanCache)
{
    if (cleanCache) {
        co_await Dbm::searchBook().deleteKeyword(keyword);
        co_return {};
    }
    // Before the reading, so that no expired hit is among the results.
    co_await Dbm::searchBook().deleteExpired();
    co_return co_await Dbm::searchBook().getsByKeyword(keyword);
}

}

Searcher::Searcher(QObject* parent) : QObject(parent), m_pace(300ms, 2s)
{
    // pause, progress and the callback below use the queue without checking for null, so there has
    // to be one from the start.
    renewQueue();
    // Reads m_queue at each change and thus reaches the current queue, not the one of this moment.
    m_concurrency = PrefsNetwork::concurrency.onChange([this] { m_queue->setConcurrency(PrefsNetwork::concurrency()); });
}

// A search that is still waiting holds `this`; it asks its copy of the token before it touches a
// member again.
Searcher::~Searcher() { m_cancel.cancel(); }

Task<QList<BookSourcePtr>> Searcher::getSources(SearchChoice choice)
{
    const auto chosen = co_await Dbm::bookSource().getByGroupsAndUrls(
        PrefsOther::selectedSourceGroups(), PrefsOther::selectedSources(), choice.types);
    if (choice.specify)
        co_return chosen;
    const auto actives = co_await Dbm::bookSource().getActives(choice.groups, choice.types);
    // With A and B chosen and B and C active, this gives B, then C; `specify` above gives A and B,
    // active or not.
    co_return filtered(chosen, setOf(urlsOf(actives)), true) + filtered(actives, setOf(urlsOf(chosen)), false);
}

Task<QList<std::pair<QString, qint64>>> Searcher::groupCounts() { return Dbm::bookSource().getGroupsWithCount(); }

Task<qint64> Searcher::activeCount(QList<qint64> types) { return Dbm::bookSource().activeCount(types); }

Task<qint64> Searcher::specifiedCount(QList<qint64> types)
{
    return Dbm::bookSource().countByGroupsAndUrls(PrefsOther::selectedSourceGroups(), PrefsOther::selectedSources(), types);
}

void Searcher::start(const QString& keyword, const SearchChoice& choice, const std::optional<QString>& author)
{
    m_cleanCache = false;
    m_keyword = StringExt::trim(keyword);
    m_choice = choice;
    begin(author);
}

void Searcher::reload()
{
    m_cleanCache = true;
    // While the sources are still being chosen, the flag is enough: choose reads it only when it
    // goes on to search. Besides, m_author is still the former run's until then.
    if (!m_choosing)
        begin(m_author);
}

void Searcher::begin(const std::optional<QString>& author)
{
    m_preparing = m_choosing = true;
    update();
    // The token stops the searches in the queue; m_run is the former choose, which may still be
    // waiting for the store.
    m_cancel.cancel();
    m_run.stop();
    m_run = choose(m_choice, author);
    reader::start(m_run, QStringLiteral("search"));
}

// Finds out whom to ask, and asks them.
PageTask<> Searcher::choose(SearchChoice choice, std::optional<QString> author)
{
    try {
        m_sources = co_await getSources(choice);
    } catch (...) {
        // If m_choosing stayed set, reload would never begin again, and with m_preparing the
        // completed count would stay 0.
        m_preparing = m_choosing = false;
        update(true);
        Screen::shared().toast(Trans::tr("empty_message_error"), ToastKind::error);
        throw;
    }
    m_choosing = false;
    // Many books have no author, which doesn't make them the same one's.
    m_author = StringExt::trim(author.value_or(QString()));
    if (m_author.isEmpty())
        m_author = m_keyword;
    // addHit converts names and authors in the same way; its tests for equality need both sides
    // alike.
    m_cleanKeyword = comparable(m_keyword);
    m_cleanAuthor = comparable(m_author);
    co_await search(m_cleanCache);
}

PageTask<> Searcher::search(bool cleanCache)
{
    m_preparing = true;
    reset();
    m_pending = m_sources;
    update(true);
    if (m_sources.isEmpty() || m_keyword.isEmpty()) {
        m_preparing = false;
        update(true);
        co_return;
    }

    // A source that is asked alone may ask for its server in the local network.
    if (m_sources.size() == 1)
        SourceHosts::open(*m_sources.first());
    QList<SearchBook> cached;
    try {
        cached = fromSources(co_await cachedHits(m_keyword, cleanCache), m_sources);
    } catch (...) {
        // The sites have the hits, too.
        qWarning().noquote() << "reading stored hits:" << currentErrorText();
    }
    if (!cached.isEmpty())
        dealResults(cached);
    // Sources with at least one stored hit aren't asked again. One that had found nothing is,
    // since no row tells of it.
    QSet<QString> answered;
    for (const SearchBook& row : std::as_const(cached))
        answered.insert(row.origin);
    m_pending = filtered(m_sources, answered, false);

    // Good and fast sources first.
    std::ranges::sort(m_pending, std::ranges::less(),
        [](const BookSourcePtr& source) { return std::pair(-source->weight, source->respondTime); });
    // Each search takes this run's token along, since m_cancel is another one after the next
    // reset.
    for (const BookSourcePtr& source : std::as_const(m_pending))
        m_queue->submit([this, source, cancel = m_cancel] { return searchIn(source, cancel); });
    // Stored hits may have paused the queue in dealResults. They are marked as counted there, so
    // the next pause waits for new ones.
    resume(false);
    m_preparing = false;
    update(true);
}

Task<> Searcher::searchIn(BookSourcePtr source, CancelToken cancel)
{
    try {
        // The run may have ended while this search stood in the queue.
        cancel.throwIfCancelled();
        source->cancelToken = cancel;
        const auto hits = co_await SourceHttp::search(source, m_keyword);
        // Must stay right behind the waiting: by now the hits may belong to a former run, or the
        // searcher may be gone.
        cancel.throwIfCancelled();
        // Finding nothing is an answer, too, unless the source has noted a failure.
        if (!hits.isEmpty() || !source->failure)
            ++m_answered;
        dealResults(hits);
    } catch (const CancelledError&) {
    } catch (...) {
        qWarning().noquote() << "searchIn error:" << currentErrorText();
    }
}

// In a queue that is only cleared, what still runs would hold places of the next run.
void Searcher::renewQueue()
{
    m_queue = std::make_unique<ConcurrentQueue>(30s, PrefsNetwork::concurrency(), false);
    // Subscribed anew each time, since the events come from the one queue that was just made.
    m_queueEvents = m_queue->onEvent([this](const QueueEvent&) { update(); });
}

void Searcher::reset()
{
    m_answered = 0;
    // Clears the seen addresses and the marks of pauseWhenEnough along with the books.
    m_hits = {};
    renewQueue();
    m_cancel.cancel();
    // The old token stays cancelled, and with it every new search would end at its first check.
    m_cancel = {};
    update();
}

void Searcher::dealResults(const QList<SearchBook>& rows)
{
    for (const SearchBook& row : rows)
        addHit(row);
    pauseWhenEnough();
    update();
}

void Searcher::addHit(const SearchBook& row)
{
    // The first hit with an address wins; later ones, stored or fresh, are dropped.
    if (row.bookUrl.isEmpty() || m_hits.seenUrls.contains(row.bookUrl))
        return;
    m_hits.seenUrls.insert(row.bookUrl);
    const BookPtr book = row.toBook();
    const QString name = comparable(book->name);
    const QString writer = comparable(book->author);
    // Made separately for the author's results and for all results. If both lists shared a group,
    // a further book of that name would be added to it twice.
    const auto newGroup = [&] {
        return std::make_shared<GroupedSearchResult>(GroupedSearchResult {name, scoreOf(m_cleanKeyword, name), {book}});
    };

    m_hits.books.append(book);
    if (name == m_cleanKeyword)
        m_hits.exactBooks.append(book);
    // The keyword may itself be an author's name.
    if (writer == m_cleanKeyword || writer == m_cleanAuthor) {
        const auto named = [&](const auto& group) { return group->name == name; };
        const auto group = std::ranges::find_if(m_hits.authorResults, named);
        if (group == m_hits.authorResults.end())
            m_hits.authorResults.append(newGroup());
        else
            (*group)->books.append(book);
    }
    // The map and m_hits.results hold the same group, so the book shows up in the sorted list
    // without another insertion.
    if (const auto group = m_hits.groups.value(name)) {
        group->books.append(book);
        return;
    }
    const auto group = m_hits.groups[name] = newGroup();
    // Keeps the list falling by score, with a new group behind its equals: among 100, 90, 70
    // another 90 goes before the 70.
    const auto place = std::ranges::upper_bound(
        m_hits.results, group->score, std::ranges::greater(), [](const auto& each) { return each->score; });
    m_hits.results.insert(place, group);
}

void Searcher::pauseWhenEnough()
{
    const qint64 wanted = PrefsNetwork::pauseCount();
    if (wanted <= 0)
        return;
    // Books with the very name count singly, the author's by groups, so one title from many
    // sources counts once there.
    const qint64 exact = m_hits.exactBooks.size() + m_hits.authorResults.size();
    // Each mark holds the count at the last pause it caused. With 10 wanted, 12 exact hits pause
    // the search, and the next pause comes at 22; failing that, 500 further books of any kind end
    // a stretch.
    if (exact - m_hits.exactMark >= wanted)
        m_hits.exactMark = exact;
    else if (m_hits.books.size() - m_hits.booksMark >= kBooksForAHit * wanted)
        m_hits.booksMark = m_hits.books.size();
    else
        return;
    m_queue->pause();
}

void Searcher::pause()
{
    m_queue->pause();
    update();
}

void Searcher::resume(bool toast)
{
    if (!isCompleted())
        m_queue->start();
    else if (toast)
        Screen::shared().toast(Trans::tr("search_completeTips"));
    update();
}

Task<> Searcher::tell()
{
    emit updated(m_tick++);
    co_return;
}

void Searcher::update(bool force)
{
    // Forced ones go out at once, such as those when preparing begins or ends; the others go
    // through m_pace, as hits and queue events may come in quick succession.
    if (force)
        emit updated(m_tick++);
    else
        reader::start(m_pace.run([this] { return tell(); }), QStringLiteral("telling of search results"));
}

QList<std::pair<Searcher::Range, qint64>> Searcher::ranges() const
{
    QList<std::pair<Range, qint64>> found;
    for (const Range range : kRanges) {
        // Counts books, not groups, and leaves out ranges that have none.
        if (const qint64 count = resultsCount(rangeResults(range)))
            found.append({range, count});
    }
    return found;
}

Searcher::Results Searcher::rangeResults(Range range) const
{
    Results results;
    std::ranges::copy_if(
        m_hits.results, std::back_inserter(results), [=](const auto& group) { return isIn(range, group->score); });
    return results;
}

qint64 Searcher::resultsCount(const Results& results)
{
    qint64 count = 0;
    for (const auto& group : results)
        count += group->books.size();
    return count;
}

void Searcher::dropSource(const QString& url)
{
    const auto isFrom = [url](const BookPtr& book) { return book->origin == url; };
    m_hits.books.removeIf(isFrom);
    m_hits.exactBooks.removeIf(isFrom);
    for (Results* results : {&m_hits.authorResults, &m_hits.results}) {
        // The groups are emptied in place, which the map sees as well, since it shares those of
        // m_hits.results.
        for (const auto& group : std::as_const(*results))
            group->books.removeIf(isFrom);
        results->removeIf([](const auto& group) { return group->books.isEmpty(); });
    }
    // An empty group left here would swallow later hits of that name, as addHit would find it
    // though it no longer stands in the results.
    m_hits.groups.removeIf([](const auto& entry) { return entry.value()->books.isEmpty(); });
    emit sourceDropped(url);
    update();
}

qint64 Searcher::completedCount() const
{
    // Sources with stored hits count as completed: of 10 with 6 pending, 3 finished in the queue
    // make 7.
    return m_preparing ? 0 : std::min(totalCount(), queueCompleted() + totalCount() - m_pending.size());
}

double Searcher::progress() const
{
    // Only the queue counts here: 3 of 6 give 0.5, whatever came from the store. The test for 0
    // avoids a division by zero.
    const qint64 added = m_queue->addedCount();
    return m_preparing || added == 0 ? 0 : double(queueCompleted()) / double(added);
}

}
