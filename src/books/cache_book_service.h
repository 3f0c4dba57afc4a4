// Fetches whole books into the cache, so that they can be read without a network. Each book has one job, which its pages
// watch; a job runs only when the user starts it.
#pragma once

#include "base/executors.h"
#include "base/subscription.h"
#include "books/clear_range.h"
#include "books/site_turns.h"
#include "model/book.h"
#include "model/cache_book.h"

#include <QObject>

#include <functional>
#include <utility>

namespace reader {

class CacheBookService : public QObject {
    Q_OBJECT

public:
    static CacheBookService& shared();
    CacheBookService();

    const QList<CacheBookPtr>& cacheBooks() const { return m_jobs; }
    // Until the jobs were read for the first time.
    bool isLoading() const { return !m_ready.isDone(); }
    // Null when the book has none.
    CacheBookPtr getCacheBook(const QString& bookUrl) const;
    // An empty job that isn't kept when there is no such book.
    Task<CacheBookPtr> getOrAddCacheBook(QString bookUrl);

    struct Options {
        // Also starts what runs already anew, in place of pausing it.
        bool justStart = false;
        // Asks the user which chapters to fetch.
        bool showDialog = true;
        bool showToast = true;
    };
    // Starts or pauses the job. Ends when the run has begun, or won't.
    Task<> toggleCache(CacheBookPtr job, Options options);
    Task<> toggleCache(CacheBookPtr job) { return toggleCache(std::move(job), Options()); }
    // Fetches all chapters that are missing.
    Task<CacheBookPtr> resume(QString bookUrl);
    // The same for many books: all are in the list at once, and a few run at a time. Those that the sites don't give are named
    // when the last one has ended.
    Task<> cacheAll(QList<BookPtr> books);
    void pause(const QString& bookUrl, bool showToast = false);
    // Counts the texts that are there now, which others may have stored or deleted.
    Task<> count();

    // Removes the job. The texts stay.
    Task<> remove(QString bookUrl);
    // Deletes the texts. The job stays.
    Task<> reset(CacheBookPtr job);
    Task<> export_(CacheBookPtr job);
    Task<> toBook(CacheBookPtr job);
    // The jobs that were last updated in the period: "2026", "2026-07" or "2026-07-31".
    Task<> clearDay(QString period);
    Task<> clear(ClearRange range);

    // The first and the last chapter, both included; an end below 1 means all that are missing. None when the user chose
    // nothing. The screen that asks sets it.
    using Range = std::pair<double, double>;
    inline static std::function<Task<std::optional<Range>>(BookPtr)> chooseRange;

signals:
    // The list is another one, or a job began or ended.
    void changed();
    // A chapter has come, or all have gone.
    void progressed(const QString& bookUrl);

private:
    struct Batch;
    struct Run;
    using RunPtr = std::shared_ptr<Run>;

    Task<> reload();
    Task<> count(QList<CacheBookPtr> jobs);
    RunPtr runOf(const QString& bookUrl) const;
    void end(const QList<RunPtr>& runs);
    void end(const QStringList& bookUrls);
    void finish(const QList<RunPtr>& runs, bool isComplete);
    void finishFetching(const RunPtr& run);
    Task<> begin(RunPtr run, Options options);
    Task<bool> prepare(RunPtr run, Options options);
    Task<bool> choose(RunPtr run, Options options);
    void beginAnew(const QString& bookUrl);
    void goOn();
    RunPtr nextRun(const std::function<bool(const Run&)>& isWaiting) const;
    Task<> fetch(RunPtr run, ChapterPtr chapter);
    void giveUp(const QString& site);
    void drop(const QStringList& bookUrls);

    QList<CacheBookPtr> m_jobs;
    // In the order in which they began.
    QList<RunPtr> m_runs;
    SiteTurns m_sites;
    Deferred<> m_ready;
    // Counts the changes of the list: rows that were read before one say nothing about it.
    int m_version = 0;
    DebounceExecutor m_reloads;
    Subscription m_shelf;
    Subscription m_chapters;
    Subscription m_concurrency;
};

}
