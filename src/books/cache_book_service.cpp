/*
 * Fetches the chapters of many books for offline reading, within one limit for all and with regard
 * for each site. toggleCache() and cacheAll() make a run for a job; goOn() begins runs and starts
 * fetches while places are free, and a fetch() ends by calling it again or by finishing its run.
 * end() takes runs out of `m_runs`, cancels them and frees their places. Coroutines hold on to
 * their run across waits, so they look at its `cancel` before they go on with the job. `m_jobs`
 * mirrors the stored jobs, and `m_version` tells reload() when it changed under way.
 */
#include "books/cache_book_service.h"

#include "base/events.h"
#include "base/freed_memory.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/long_job.h"
#include "books/progressing_service.h"
#include "books/refused_text.h"
#include "books/same_chapter.h"
#include "books/stored_book_props.h"
#include "model/book_props.h"
#include "settings/prefs_network.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/dbm.h"

#include <QFileInfo>

namespace reader {

using namespace std::chrono_literals;

namespace {

constexpr auto kChapterTimeout = 30s;
constexpr auto kPause = 100ms;
const SiteTurns::Rests kRests {10s, 30s, 1min, 3min};

QString leftOutText(qsizetype books) { return Trans::tr("shelf_cacheLeftOut", {{"m", QString::number(books)}}); }

void showProgress(CacheBook& job)
{
    // At least 1, as a book without known chapters would divide by zero. 30 of 120 chapters give
    // 0.25 and "30/120".
    job.progress = double(job.cachedChapterNum) / double(std::max<qint64>(job.totalChapterNum, 1));
    job.progressText = u"%1/%2"_qs.arg(job.cachedChapterNum).arg(job.totalChapterNum);
}

void showMarks(CacheBook& job, const Book& book)
{
    job.totalChapterNum = book.chapters.size();
    job.cachedChapterNum = std::ranges::count_if(book.chapters, [](const ChapterPtr& chapter) { return chapter->isGain > 0; });
    showProgress(job);
}

void updateProgressing(const CacheBook& job)
{
    ProgressingService::instance().updateItem({job.bookUrl, job.progress.value(), ProgressingType::cache, job.isCaching.value()});
}

void tellIncomplete(const QStringList& names)
{
    if (names.isEmpty())
        return;
    const Trans::Parameters parameters {{"n", QString::number(names.size())}, {"m", someOf(names)}};
    Screen::shared().toast(Trans::tr("shelf_cacheIncomplete", parameters), ToastKind::error, 8s);
}

QString named(const CacheBook& job) { return u'<' + job.bookName + u'>'; }

// The last copy of its texts is the cache.
bool hasLostFile(const BookFields& book)
{
    return isLocal(BookOnRead::family(book)) && !QFileInfo::exists(BookProps::file(book));
}

}

// Books that the user has chosen together.
struct CacheBookService::Batch {
    // Runs of this batch that haven't ended. end() lowers it, pauses included; at 0 finish() tells
    // what is missing.
    qsizetype left = 0;
    // The names of the books of which chapters are missing.
    QStringList incomplete;
};

// One run of a job. Pausing ends it for good; whatever still waits for something then changes nothing more.
struct CacheBookService::Run {
    // `job` has to stay declared before `site`: members are initialised in that order, and the
    // site is taken from the job.
    explicit Run(CacheBookPtr cacheBook) : job(std::move(cacheBook)), site(SiteTurns::siteOf(job->bookUrl)) { }

    CacheBookPtr job;
    QString site;
    // None for a book that was chosen alone: that one begins at once.
    std::shared_ptr<Batch> batch;
    // Set as begin() starts, while `begun` resolves only when preparing is over. Between the two
    // the run is neither begun again nor fetched from.
    bool hasBegun = false;
    // Also ends the requests.
    CancelToken cancel;
    // A copy that no page shares.
    BookPtr book;
    // The chapters that the user wants, in the list that stood there when they were chosen.
    Range range {-1, 0};
    QList<ChapterPtr> listed;
    // A chapter leaves this when its fetch starts, and returns to the end if it is to be tried
    // again.
    QList<ChapterPtr> waiting;
    int fetching = 0;
    // The chapters that the site refused once.
    QSet<ChapterPtr> refused;
    // How many chapters the site didn't give.
    qsizetype missing = 0;
    // A missing chapter has led to another look at the site's list.
    bool hasLooked = false;
    // Resolved after a failure or a pause too, so that nobody waits for it in vain.
    Deferred<> begun;
};

CacheBookService& CacheBookService::shared()
{
    // Outlives the program's end, when timers can't be stopped any more.
    static auto& service = *new CacheBookService;
    return service;
}

CacheBookService::CacheBookService() : m_sites(kRests, [this] { goOn(); }), m_reloads(200ms, 2s)
{
    const auto reloadSoon = [this](const ShelfEvent&) {
        start(m_reloads.run([this] { return reload(); }), QStringLiteral("loading the caching jobs"));
    };
    m_shelf = Event::bus().on<ShelfEvent>(reloadSoon);
    m_chapters = Event::bus().on<ChaptersEvent>([this](const ChaptersEvent& event) { beginAnew(event.bookUrl); });
    m_concurrency = PrefsNetwork::concurrency.onChange([this] { goOn(); });
    // The texts of a book that is being deleted would stay behind.
    BookDbm::endLoads = [this, endLoads = BookDbm::endLoads](const QStringList& bookUrls) {
        // The hook that BookUtils::setup() has set still goes first. setup() assigns outright, so
        // it must run before this object is made.
        if (endLoads)
            endLoads(bookUrls);
        end(bookUrls);
    };
    start(reload(), QStringLiteral("loading the caching jobs"));
}

Task<> CacheBookService::reload()
{
    QList<CacheBookPtr> rows;
    int version = 0;
    // A job added or dropped during the query makes the rows stale: without another look, a new
    // job would be missing from them and dropped below as gone.
    do {
        version = m_version;
        rows = co_await Dbm::cacheBook().gets();
    } while (version != m_version);

    QSet<QString> stored;
    for (const CacheBookPtr& row : rows)
        stored.insert(row->bookUrl);
    QSet<QString> known;
    QStringList gone;
    for (const CacheBookPtr& job : std::as_const(m_jobs)) {
        known.insert(job->bookUrl);
        if (!stored.contains(job->bookUrl))
            gone += job->bookUrl;
    }
    drop(gone);
    // Known jobs keep their objects, since runs and callers hold pointers to them; only new rows
    // are added.
    rows.removeIf([&](const CacheBookPtr& row) { return known.contains(row->bookUrl); });
    for (const CacheBookPtr& row : std::as_const(rows))
        showProgress(*row);
    m_jobs += rows;
    m_ready.resolve();
    emit changed();
    co_await count(rows);
}

Task<> CacheBookService::count()
{
    co_await m_ready;
    co_await count(m_jobs);
}

// Sets the shown numbers to the texts in the store, at most the number of chapters: 105 texts for
// 100 chapters show as 100.
Task<> CacheBookService::count(QList<CacheBookPtr> jobs)
{
    if (jobs.isEmpty())
        co_return;
    QStringList urls;
    for (const CacheBookPtr& job : jobs)
        urls += job->bookUrl;
    const QHash<QString, qint64> counts = co_await Dbm::content().counts(urls);
    for (const CacheBookPtr& job : jobs) {
        // What runs counts itself.
        const qint64 count = std::min(counts.value(job->bookUrl), job->totalChapterNum);
        // A job may have begun during the query, so this is asked here and not before it.
        if (job->isCaching || job->cachedChapterNum == count)
            continue;
        job->cachedChapterNum = count;
        showProgress(*job);
        emit progressed(job->bookUrl);
    }
}

CacheBookPtr CacheBookService::getCacheBook(const QString& bookUrl) const
{
    const auto job = std::ranges::find(m_jobs, bookUrl, &CacheBook::bookUrl);
    return job == m_jobs.end() ? nullptr : *job;
}

Task<CacheBookPtr> CacheBookService::getOrAddCacheBook(QString bookUrl)
{
    // Before the stored jobs are here, a job that exists would seem to be new.
    co_await m_ready;
    if (const CacheBookPtr job = getCacheBook(bookUrl))
        co_return job;
    const BookPtr book = co_await Dbm::book().get(bookUrl);
    // For a book that isn't in the library the caller gets the empty job, which isn't added.
    if (!book)
        co_return CacheBook::empty();
    // Another caller may have been faster.
    if (const CacheBookPtr job = getCacheBook(bookUrl))
        co_return job;
    const CacheBookPtr job = CacheBookExt::toCacheBook(*book);
    showProgress(*job);
    // In the list before it is stored: a second caller then finds it during the wait, and the new
    // version sends a reload back to the store.
    m_jobs += job;
    ++m_version;
    emit changed();
    try {
        co_await Dbm::cacheBook().add(job);
    } catch (...) {
        drop({bookUrl});
        throw;
    }
    co_return job;
}

CacheBookService::RunPtr CacheBookService::runOf(const QString& bookUrl) const
{
    const auto run = std::ranges::find_if(m_runs, [&](const RunPtr& run) { return run->job->bookUrl == bookUrl; });
    return run == m_runs.end() ? nullptr : *run;
}

void CacheBookService::end(const QList<RunPtr>& runs)
{
    // All at once: else the end of each would begin the next one.
    const QSet<RunPtr> ended(runs.begin(), runs.end());
    // `ended` is a copy for another reason too: callers may pass `m_runs` itself, which shrinks
    // here. If none of the runs is still listed, they have ended before.
    if (m_runs.removeIf([&](const RunPtr& run) { return ended.contains(run); }) == 0)
        return;
    for (const RunPtr& run : ended) {
        run->cancel.cancel();
        run->waiting.clear();
        run->job->isCaching = false;
        updateProgressing(*run->job);
        if (run->batch)
            --run->batch->left;
    }
    emit changed();
    if (m_runs.isEmpty())
        giveBackFreedMemory();
    goOn();
}

void CacheBookService::end(const QStringList& bookUrls)
{
    const QSet<QString> urls(bookUrls.begin(), bookUrls.end());
    QList<RunPtr> runs = m_runs;
    runs.removeIf([&](const RunPtr& run) { return !urls.contains(run->job->bookUrl); });
    end(runs);
}

void CacheBookService::pause(const QString& bookUrl, bool showToast)
{
    const RunPtr run = runOf(bookUrl);
    if (!run)
        return;
    end({run});
    if (showToast)
        Screen::shared().toast(Trans::tr("book_cachePause") + named(*run->job));
}

Task<> CacheBookService::toggleCache(CacheBookPtr job, Options options)
{
    if (const RunPtr run = runOf(job->bookUrl)) {
        if (!options.justStart) {
            pause(job->bookUrl, options.showToast);
            co_return;
        }
        if (!run->begun.isDone()) {
            // A run that waits for its turn doesn't wait any longer.
            if (!run->hasBegun)
                co_await begin(run, options);
            else
                co_await run->begun;
            co_return;
        }
        // With `justStart`, a run past its preparation is replaced, so that its chapters are
        // worked out anew.
        end({run});
    }
    const auto run = std::make_shared<Run>(job);
    // Otherwise begin() might find the site lost from before and give up at once.
    m_sites.forgive(run->site);
    // Listed before the first wait, so that a second call meanwhile finds this run.
    m_runs += run;
    job->isCaching = true;
    emit changed();
    co_await begin(run, options);
}

Task<> CacheBookService::begin(RunPtr run, Options options)
{
    // Set before the first wait: else goOn() would begin the run a second time.
    run->hasBegun = true;
    std::exception_ptr failure;
    bool isReady = false;
    try {
        isReady = co_await prepare(run, options);
    } catch (...) {
        failure = std::current_exception();
    }
    // Comes before the look at `cancel`, as someone may wait for a run that was paused.
    run->begun.resolve();
    if (run->cancel.isCancelled())
        co_return;
    // Prepared, but the book has no chapters: that is a failed load, not a book with nothing left
    // to fetch.
    const bool isUnknown = isReady && run->book->chapters.isEmpty();
    // Ends at once if nothing is to be fetched. That counts as complete when all texts are there,
    // or the user declined.
    if (!isReady || run->waiting.isEmpty())
        finish({run}, !failure && !isUnknown);
    if (failure && !options.showToast)
        std::rethrow_exception(failure);
    if (failure)
        Screen::shared().tellFailure(QStringLiteral("book_cache"), failure);
    if (!isReady)
        co_return;
    updateProgressing(*run->job);
    if (options.showToast && isUnknown)
        Screen::shared().toast(Trans::tr("common_loadFailure"), ToastKind::error);
    else if (options.showToast)
        Screen::shared().toast(Trans::tr("book_cacheStart", {{"m", run->job->bookName}}), ToastKind::info, 5s);
    // giveUp() passes by runs that are still being prepared, so the site may have been lost
    // meanwhile.
    if (m_sites.isLost(run->site))
        giveUp(run->site);
    else
        goOn();
}

// The book's chapters may lie elsewhere now, and others where they were. Another run goes on with those that the user wants.
void CacheBookService::beginAnew(const QString& bookUrl)
{
    const RunPtr run = runOf(bookUrl);
    if (!run || !run->begun.isDone())
        return;
    // Takes over the choice of the user but not `book` and `waiting`: prepare() builds these from
    // the new list. As `listed` is handed on, no one is asked again.
    const auto next = std::make_shared<Run>(run->job);
    next->batch = run->batch;
    next->range = run->range;
    next->listed = run->listed;
    // Without this, each new run could look for moved chapters again, and so on without end.
    next->hasLooked = run->hasLooked;
    run->cancel.cancel();
    run->waiting.clear();
    // Not by end(): the job goes on, so its `isCaching` and the batch's `left` stay as they are.
    m_runs.replace(m_runs.indexOf(run), next);
    start(begin(next, {.showDialog = false, .showToast = false}), QStringLiteral("caching a book"));
}

// The runs have come to their end by themselves.
void CacheBookService::finish(const QList<RunPtr>& runs, bool isComplete)
{
    // Lowers `left` for all runs before the names are gathered. The list passed must not be
    // `m_runs`, which this would empty.
    end(runs);
    for (const RunPtr& run : runs) {
        if (run->batch && !isComplete)
            run->batch->incomplete += run->job->bookName;
    }
    // A second loop, so that the names of all are together. If the last three runs of one batch
    // end here, the first tells all names and the others find none.
    for (const RunPtr& run : runs) {
        if (run->batch && run->batch->left == 0)
            tellIncomplete(std::exchange(run->batch->incomplete, {}));
    }
}

void CacheBookService::finishFetching(const RunPtr& run)
{
    finish({run}, run->missing == 0);
    if (run->batch || run->missing == 0)
        return;
    const Trans::Parameters parameters {{"m", run->job->bookName}, {"n", QString::number(run->missing)}};
    Screen::shared().toast(Trans::tr("book_cacheMissing", parameters), ToastKind::error, 5s);
}

// False when nothing is to be fetched: the user has changed their mind.
Task<bool> CacheBookService::prepare(RunPtr run, Options options)
{
    const CacheBookPtr job = run->job;
    const BookPtr book = co_await Dbm::book().get(job->bookUrl);
    if (!book)
        throw Error(Trans::joined({named(*job), Trans::tr("book_deleted")}));
    if (!BookProps::hasText(*book)) {
        Screen::shared().toast(leftOutText(1), ToastKind::error);
        co_return false;
    }
    run->book = book;
    book->cancelToken = run->cancel;
    // Chosen by itself, its source may ask for a server at home.
    if (!run->batch)
        co_await BookProps::openBookSource(book);
    // The marks have to match the stored texts, since they decide below what is fetched.
    co_await BookUtils::updateGains(book);
    if (run->listed.isEmpty() && !co_await choose(run, options))
        co_return false;

    // Chapters that are fetched although they are marked as stored.
    const QSet<QString> cut = co_await RefusedText::chaptersToAsk(*book);
    const auto [first, last] = run->range;
    // Gives the place in the old list by the place in the present one. A negative `first` means
    // the whole book, which needs no places.
    const auto former = first < 0 ? QHash<qsizetype, qsizetype>() : formerPlaces(run->listed, book->chapters);
    for (qsizetype i = 0; i < book->chapters.size(); ++i) {
        const ChapterPtr& chapter = book->chapters[i];
        const qint64 place = former.value(i, -1);
        // Range 10 to 20: a chapter now at 22 that was at 20 is wanted; one that wasn't listed
        // then has -1 and isn't.
        if ((chapter->isGain < 1 || cut.contains(chapter->url))
            && (first < 0 || (place >= qint64(first) && place <= qint64(last))))
            run->waiting += chapter;
    }
    showMarks(*job, *book);
    co_await Dbm::cacheBook().update(job);
    co_return !run->cancel.isCancelled();
}

Task<bool> CacheBookService::choose(RunPtr run, Options options)
{
    const CacheBookPtr job = run->job;
    const BookPtr book = run->book;
    const auto isOver = [run] { return run->cancel.isCancelled(); };
    // Clean-ups drop the lists of books that were long unread and aren't on the shelf.
    const bool isNew = book->chapters.isEmpty();
    if (isNew && !isOver())
        co_await BookOnRead::api_getChapters(book);
    if (isOver())
        co_return false;
    showMarks(*job, *book);

    // Kept before the dialog: the chosen numbers refer to this list, and the check below may
    // replace the book's.
    run->listed = book->chapters;
    if (options.showDialog && chooseRange && !book->chapters.isEmpty()) {
        const std::optional<Range> chosen = co_await chooseRange(book);
        if (!chosen || isOver())
            co_return false;
        run->range = *chosen;
    }
    if (!isNew && BookOnRead::mayBeChecked(*book))
        co_await BookOnRead::api_upgradeChapters(book);
    if (isOver())
        co_return false;
    // The list may be another one now.
    co_await BookUtils::updateGains(book);
    const BookPtr stored = co_await Dbm::book().get(job->bookUrl);
    if (isOver())
        co_return false;
    if (!stored)
        throw Error(Trans::joined({named(*job), Trans::tr("book_deleted")}));
    // A book that was chosen together with others may have left the shelf while it waited for its turn.
    if (!stored->shelf && !run->batch) {
        const BookGroupPtr group = co_await BookUtils::prefShiftGroup();
        if (isOver())
            co_return false;
        co_await Dbm::book().shelve(job->bookUrl, group);
    }
    co_await Dbm::content().keep(job->bookUrl);
    co_return true;
}

// The first one on the site of which the least is under way.
CacheBookService::RunPtr CacheBookService::nextRun(const std::function<bool(const Run&)>& isWaiting) const
{
    QHash<QString, int> busy;
    // A run in preparation counts like one fetch. With two fetches and one preparation site A has
    // 3, so a run on site B with 1 goes first.
    for (const RunPtr& run : m_runs)
        busy[run->site] += run->fetching + (run->hasBegun && !run->begun.isDone());
    RunPtr next;
    for (const RunPtr& run : m_runs) {
        if (isWaiting(*run) && (!next || busy[run->site] < busy[next->site]) && m_sites.mayBegin(run->site))
            next = run;
    }
    return next;
}

void CacheBookService::goOn()
{
    const qint64 most = PrefsNetwork::backgroundConcurrency();
    qint64 fetching = 0, begun = 0;
    for (const RunPtr& run : std::as_const(m_runs)) {
        fetching += run->fetching;
        // Books on a resting site don't count, so others may begin in their stead.
        begun += run->hasBegun && !m_sites.isResting(run->site);
    }
    // Each run holds its chapters: of many books only a few may.
    for (; begun < most; ++begun) {
        const RunPtr run = nextRun([](const Run& run) { return !run.hasBegun; });
        if (!run)
            break;
        // Relies on begin() setting `hasBegun` before its first wait, or the loop would find the
        // same run again.
        start(begin(run, {.showDialog = false, .showToast = false}), QStringLiteral("caching a book"));
    }
    for (; fetching < most; ++fetching) {
        const RunPtr run = nextRun([](const Run& run) { return !run.waiting.isEmpty() && run.begun.isDone(); });
        if (!run)
            break;
        start(fetch(run, run->waiting.takeFirst()), QStringLiteral("caching a chapter"));
    }
}

Task<> CacheBookService::fetch(RunPtr run, ChapterPtr chapter)
{
    // Raised before the first wait, so that nextRun() sees it when goOn() picks the next run.
    ++run->fetching;
    m_sites.begin(run->site);
    // Stays so on a time-out, which thereby counts as a refusal.
    auto result = BookOnRead::Cached::refused;
    std::exception_ptr failure;
    try {
        result = co_await withTimeout(BookOnRead::api_cacheChapter(run->book, chapter), kChapterTimeout);
        if (!run->cancel.isCancelled()) {
            showMarks(*run->job, *run->book);
            emit progressed(run->job->bookUrl);
            co_await Dbm::cacheBook().update(run->job);
        }
    } catch (const TimeoutError&) {
        qWarning().noquote() << "caching" << chapter->title << "took too long";
    } catch (...) {
        failure = std::current_exception();
    }
    using Answer = SiteTurns::Answer;
    const bool isRefused = result == BookOnRead::Cached::refused && !run->cancel.isCancelled() && !failure;
    const bool isCached = result == BookOnRead::Cached::now;
    // Each begin() of the site's turn is matched here, for cancelled runs as well. Neither they
    // nor failures count as refusals.
    m_sites.end(run->site, isRefused ? Answer::refused : isCached ? Answer::given : Answer::unknown);
    try {
        // With other addresses another run takes the place of this one.
        if (result == BookOnRead::Cached::missing && !run->cancel.isCancelled() && !std::exchange(run->hasLooked, true))
            co_await BookOnRead::findMoved(run->job->bookUrl, run->cancel);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!run->cancel.isCancelled())
        co_await sleepFor(kPause);
    --run->fetching;
    // end() or beginAnew() has done the rest; nothing about the job may change here.
    if (run->cancel.isCancelled()) {
        // Another book may wait for the same site.
        goOn();
        co_return;
    }
    const bool isResting = m_sites.isResting(run->site);
    // A first refusal sends the chapter to the end of the queue; a second one, while the site
    // isn't resting, counts as missing.
    if (isRefused && (isResting || !run->refused.contains(chapter)))
        run->waiting += chapter;
    else
        run->missing += !isCached;
    // While the site rests, a refusal says nothing about the chapter.
    if (isRefused && !isResting)
        run->refused += chapter;
    if (failure) {
        // The text can't be stored, nor could those that come next.
        end(m_runs);
        Screen::shared().tellFailure(QStringLiteral("book_cache"), failure);
    } else if (m_sites.isLost(run->site)) {
        giveUp(run->site);
    } else if (run->waiting.isEmpty() && run->fetching == 0) {
        // Only the last fetch finishes the run, since any other might still put a chapter back.
        finishFetching(run);
    } else {
        updateProgressing(*run->job);
        goOn();
    }
}

// The site gives nothing to any of its books.
void CacheBookService::giveUp(const QString& site)
{
    QList<RunPtr> unbegun, idle;
    for (const RunPtr& run : std::as_const(m_runs)) {
        if (run->site != site)
            continue;
        run->missing += run->waiting.size();
        run->waiting.clear();
        // Other runs end later: those in preparation through begin(), those with fetches under way
        // through their last fetch.
        if (!run->hasBegun)
            unbegun += run;
        else if (run->begun.isDone() && run->fetching == 0)
            idle += run;
    }
    // Their chapters were never listed, so `missing` says nothing and they count as incomplete.
    finish(unbegun, false);
    for (const RunPtr& run : std::as_const(idle))
        finishFetching(run);
}

Task<CacheBookPtr> CacheBookService::resume(QString bookUrl)
{
    const CacheBookPtr job = co_await getOrAddCacheBook(bookUrl);
    co_await toggleCache(job, {.justStart = true, .showDialog = false});
    co_return job;
}

Task<> CacheBookService::cacheAll(QList<BookPtr> books)
{
    const qsizetype leftOut = books.removeIf([](const BookPtr& book) { return !BookProps::hasText(*book); });
    if (books.isEmpty() && leftOut > 0) {
        Screen::shared().toast(leftOutText(leftOut), ToastKind::error);
        co_return;
    }
    co_await m_ready;
    QHash<QString, CacheBookPtr> known;
    for (const CacheBookPtr& job : std::as_const(m_jobs))
        known[job->bookUrl] = job;
    CacheBookDbm::Jobs jobs, added;
    for (const BookPtr& book : books) {
        // A reference into the hash: a book that is listed twice gets one job, and its second turn
        // is skipped below as `isCaching`.
        CacheBookPtr& job = known[book->bookUrl];
        if (!job) {
            job = CacheBookExt::toCacheBook(*book);
            showProgress(*job);
            added += job;
        }
        jobs += job;
    }
    m_jobs += added;
    ++m_version;
    try {
        co_await Dbm::cacheBook().addAll(added);
    } catch (...) {
        QStringList urls;
        for (const CacheBookPtr& job : std::as_const(added))
            urls += job->bookUrl;
        drop(urls);
        throw;
    }
    const auto batch = std::make_shared<Batch>();
    for (const CacheBookPtr& job : std::as_const(jobs)) {
        // A job that runs already keeps its run and isn't part of this batch.
        if (job->isCaching)
            continue;
        const auto run = std::make_shared<Run>(job);
        m_sites.forgive(run->site);
        run->batch = batch;
        m_runs += run;
        job->isCaching = true;
        ++batch->left;
    }
    emit changed();
    const QString begun = Trans::tr("shelf_cacheStart", {{"m", QString::number(batch->left)}});
    Screen::shared().toast(leftOut > 0 ? begun + u'\n' + leftOutText(leftOut) : begun);
    goOn();
}

void CacheBookService::drop(const QStringList& bookUrls)
{
    if (bookUrls.isEmpty())
        return;
    end(bookUrls);
    const QSet<QString> dropped(bookUrls.begin(), bookUrls.end());
    m_jobs.removeIf([&](const CacheBookPtr& job) { return dropped.contains(job->bookUrl); });
    // Tells a reload under way that its rows may still hold these jobs.
    ++m_version;
    emit changed();
}

Task<> CacheBookService::remove(QString bookUrl)
{
    drop({bookUrl});
    co_await Dbm::cacheBook().remove(bookUrl);
}

Task<> CacheBookService::reset(CacheBookPtr job)
{
    // No run may store new texts while the old ones are removed.
    pause(job->bookUrl);
    const BookPtr book = co_await Dbm::book().get(job->bookUrl);
    if (book && hasLostFile(*book)) {
        Screen::shared().toast(Trans::tr("book_cacheKept"), ToastKind::error);
        co_return;
    }
    co_await Dbm::content().removeBook(job->bookUrl);
    // The marks must go along with the texts, or the next run would skip these chapters.
    if (book)
        co_await BookUtils::updateGains(book);
    job->cachedChapterNum = 0;
    job->completeAt = 0;
    showProgress(*job);
    emit progressed(job->bookUrl);
    co_await Dbm::cacheBook().update(job);
}

Task<> CacheBookService::export_(CacheBookPtr job)
{
    if (const BookPtr book = co_await Dbm::book().get(job->bookUrl))
        co_await BookOnRead::export_(book);
}

Task<> CacheBookService::toBook(CacheBookPtr job)
{
    if (const BookPtr book = co_await Dbm::book().get(job->bookUrl))
        co_await Screen::shared().gotoRead(QVariant::fromValue(book));
}

Task<> CacheBookService::clearDay(QString period)
{
    const auto [from, to] = ClearRanges::period(period);
    // A reload that is reading now may get rows that are about to go, and has to read again.
    ++m_version;
    QStringList urls;
    for (const CacheBookPtr& job : co_await Dbm::cacheBook().removeRange(from, to))
        urls += job->bookUrl;
    drop(urls);
}

Task<> CacheBookService::clear(ClearRange range)
{
    // The runs end first, so that nothing new comes meanwhile.
    if (range == ClearRange::all)
        end(m_runs);
    ++m_version;
    CacheBookDbm::Jobs removed;
    if (range == ClearRange::today)
        removed = co_await Dbm::cacheBook().removeRange(QDate::currentDate().startOfDay());
    else if (range == ClearRange::monthAgo)
        removed = co_await Dbm::cacheBook().removeRange({}, ClearRanges::monthAgo());
    else
        removed = co_await Dbm::cacheBook().removeRange();
    QStringList urls;
    for (const CacheBookPtr& job : removed)
        urls += job->bookUrl;
    // When only a part of the jobs is cleared, their runs end here, once the rows are gone.
    drop(urls);
}

}
