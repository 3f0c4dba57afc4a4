/*
 * Lists the cache jobs by period and passes the user's wishes on to the shared service. show()
 * builds it all anew: it finds each job's period, sorts the jobs by it and sets headings and rows.
 * The service's signals keep this up to date, and progress within the same period touches a single
 * row. Most actions look up the job by the book's address first and do nothing if it is gone.
 */
#include "screens/mine/cache_book_logic.h"

#include "base/user_action.h"
#include "settings/trans.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/route_event.h"

#include <QPointF>

#include <map>

namespace reader {

namespace {

// Whoever deletes a date deletes all that was last updated in it, also what is listed under another date with that title.
Task<> clearPeriod(QString title)
{
    const auto [start, end] = ClearRanges::period(title);
    const QList<CacheBookPtr> jobs = CacheBookService::shared().cacheBooks();
    // The start belongs to the period, the end does not. The number is only for the question: with
    // three jobs it names the title followed by "(3)".
    const auto count
        = std::ranges::count_if(jobs, [from = start.toMSecsSinceEpoch(), to = end.toMSecsSinceEpoch()](const CacheBookPtr& job) {
              return job->updateAt >= from && job->updateAt < to;
          });
    const QString question = Trans::tr("mine_cacheBook_confirm", {{"m", title + u" (%1)"_qs.arg(count)}});
    if (co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_await CacheBookService::shared().clearDay(title);
}

// The site may be gone, and the cache all that is left of the book.
Task<> resetJob(CacheBookPtr job)
{
    const Trans::Parameters parameters {{"m", job->bookName}, {"n", QString::number(job->cachedChapterNum)}};
    const QString question = Trans::tr("mine_cacheBook_resetTips", parameters);
    // With no chapter cached there is nothing to lose, so the question is skipped and the reset
    // runs at once.
    if (job->cachedChapterNum < 1 || co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_await CacheBookService::shared().reset(job);
}

}

Task<std::optional<CacheBookService::Range>> CacheBookLogic::chooseRange(BookPtr book)
{
    const qint64 total = book->chapters.size();
    // Starts at the chapter being read, kept within the list: of 100 chapters, index 42 stays 42,
    // while -1 and 100 both give 0.
    const qint64 first = book->durChapterIndex >= total ? 0 : std::max<qint64>(book->durChapterIndex, 0);
    const QVariant range = co_await Navigator::shared().show(
        Route::Dialog, {QStringLiteral("Screens/CacheRangeDialog.qml"), {{"first", first}, {"total", total}}});
    // The dialog answers with a point whose x and y are the two ends of the range. Any other
    // answer, also none, means that the user chose nothing.
    if (range.typeId() != QMetaType::QPointF)
        co_return std::nullopt;
    co_return std::pair(range.toPointF().x(), range.toPointF().y());
}

void CacheBookLogic::onReady()
{
    // Shows at once what the service already holds; the count runs on its own afterwards.
    show();
    // Captures only this, so that the follower below can keep its own copy after onReady() has
    // returned.
    const auto count = [this] { start(m_service.count(), QStringLiteral("counting the cached chapters")); };
    count();
    // Back from a book: what was read is cached, too.
    follow<RouteEvent>([count](const RouteEvent&) {
        if (GetNavigationExt::isRoute("/mine/cacheBook"))
            count();
    });
    connect(&m_service, &CacheBookService::changed, this, &CacheBookLogic::show);
    connect(&m_service, &CacheBookService::progressed, this, [this](const QString& url) {
        // m_places still holds the period under which the row is listed, and periodOf() gives the
        // one it belongs to now. If they differ, the row must move, which takes a rebuild.
        // Otherwise an empty change to that row will do.
        const CacheBookPtr job = m_service.getCacheBook(url);
        // A day's first chapter moves it to that day.
        if (job && m_places.value(url).key != periodOf(job).key)
            show();
        else
            m_jobs.change(url, [](const CacheBookPtr&) { });
    });
}

void CacheBookLogic::show()
{
    // Sorted by key from high to low. Within a period the jobs keep the order of the service.
    std::map<QString, QList<CacheBookPtr>, std::greater<>> groups;
    m_places.clear();
    m_dates = Periods();
    for (const CacheBookPtr& job : m_service.cacheBooks()) {
        // The reference points into m_places and is used before the next job is added, which could
        // move the entries.
        const Period& period = m_places[job->bookUrl] = periodOf(job);
        groups[period.key] += job;
    }
    QList<CacheBookPtr> jobs;
    for (const auto& [date, group] : groups)
        jobs += group;
    // Takes the jobs in their final order, so that headings and rows agree.
    m_periods = periodsOf(jobs, [this](const CacheBookPtr& job) { return m_places.value(job->bookUrl); });
    // Must come after m_places is filled: the "period" column reads from it.
    m_jobs.setRecords(jobs);
    emit changed();
}

const Period& CacheBookLogic::periodOf(const CacheBookPtr& job)
{
    // The stored milliseconds become local time, so a job falls under the date on the user's own
    // calendar.
    return m_dates.at(QDateTime::fromMSecsSinceEpoch(job->updateAt));
}

void CacheBookLogic::toggleCache(const QString& url)
{
    if (const CacheBookPtr job = m_service.getCacheBook(url))
        startForUser(m_service.toggleCache(job), u"book_cache"_qs);
}

void CacheBookLogic::reset(const QString& url)
{
    if (const CacheBookPtr job = m_service.getCacheBook(url))
        startForUser(resetJob(job), u"common_reset"_qs);
}

void CacheBookLogic::exportBook(const QString& url)
{
    if (const CacheBookPtr job = m_service.getCacheBook(url))
        startForUser(m_service.export_(job), u"common_export"_qs);
}

// Needs no job, only the address.
void CacheBookLogic::remove(const QString& url) { startForUser(m_service.remove(url), u"common_delete"_qs); }

void CacheBookLogic::toBook(const QString& url)
{
    if (const CacheBookPtr job = m_service.getCacheBook(url))
        start(m_service.toBook(job), QStringLiteral("opening a cached book"));
}

// The page knows periods by key, whereas ClearRanges and the service take the title.
void CacheBookLogic::clearDay(const QString& key) { startForUser(clearPeriod(periodTitle(key)), u"common_clean"_qs); }

// The number must be that of a ClearRange, as the cast does not check it.
void CacheBookLogic::clear(int range) { startForUser(m_service.clear(ClearRange(range)), u"common_clean"_qs); }

}
