#include "rules/source_http.h"

#include "base/perform.h"
#include "base/screen.h"
#include "model/source_ext.h"
#include "rules/record_scratch.h"
#include "rules/source_js_engine.h"
#include "script/js_engine.h"
#include "settings/device_info_ext.h"
#include "settings/prefs_network.h"
#include "store/book_source_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/dbm.h"
#include "store/search_book_dbm.h"

#include <QDebug>

#include <atomic>

namespace reader {

using namespace std::chrono_literals;

namespace {

Task<> storeMarks(QString url, std::optional<qint64> weight, std::optional<qint64> respondTime)
{
    co_await Dbm::bookSource().updateWeight(url, weight, respondTime);
}

// A source whose script ends the program is named at the next start: its row stands while it runs, and stays when it fails.
class RecordedRun {
public:
    explicit RecordedRun(QString url) : m_url(std::move(url))
    {
        if (s_ending)
            return;
        s_urls.append(m_url);
        start(record(m_url), QStringLiteral("record a running source"));
    }
    ~RecordedRun() { s_urls.removeOne(m_url); }
    RecordedRun(const RecordedRun&) = delete;
    RecordedRun& operator=(const RecordedRun&) = delete;

    void forget() const
    {
        if (s_urls.count(m_url) == 1)
            start(remove(m_url), QStringLiteral("forget a running source"));
    }
    static Task<> forgetAll()
    {
        s_ending = true;
        co_await Dbm::crashSource().deleteAll(s_urls);
    }

private:
    static Task<> record(QString url) { co_await Dbm::crashSource().add(url); }
    static Task<> remove(QString url) { co_await Dbm::crashSource().delete_(url); }

    // The sources under way, each as often as it runs.
    inline static QStringList s_urls;
    inline static bool s_ending = false;

    QString m_url;
};

// Drops a run's engine, unless a later run has given the source another.
class EngineOfRun {
public:
    explicit EngineOfRun(BookSourcePtr source) : m_source(std::move(source)), m_engine(m_source->sourceJsEngine) { }
    ~EngineOfRun()
    {
        if (m_source->sourceJsEngine == m_engine)
            SourceHttp::disposeJsEngine(m_source);
    }
    EngineOfRun(const EngineOfRun&) = delete;
    EngineOfRun& operator=(const EngineOfRun&) = delete;

private:
    const BookSourcePtr m_source;
    const std::shared_ptr<JsEngine> m_engine;
};

// Reads the book down to a chapter, which tells how well the source works.
Task<> detect(BookSourcePtr source, BookPtr book)
{
    try {
        co_await SourceAnalyze::ana_debugBook(source, book);
    } catch (const CancelledError&) {
        co_return;
    } catch (...) {
        qWarning().noquote() << "detect" << source->bookSourceName + ':' << currentErrorText();
    }
    if (source->weight == 0)
        SourceAnalyze::ana_updateWeight(source, -4);
    source->updateWeight(*source);
}

// Runs a job that lists books of the source, with an engine of its own.
template <typename Job> Task<QList<BookPtr>> listBooks(BookSourcePtr source, Job job)
{
    const RecordedRun run(source->bookSourceUrl);
    co_await SourceHttp::initJsEngine(source, true);
    const EngineOfRun engine(source);
    QList<BookPtr> books;
    try {
        books = co_await job();
    } catch (const CancelledError&) {
        run.forget();
        throw;
    }
    if (!books.isEmpty() && source->weight < 1) {
        // A copy: the test reads three chapters, and whoever gets the book wants them all.
        const BookPtr book = RecordScratch::copyOf<BookFields>(*books.first());
        start(detect(source, book), QStringLiteral("test a source"));
    }
    run.forget();
    co_return books;
}

Task<> keep(QList<SearchBook> hits)
{
    try {
        co_await Dbm::searchBook().addAll(std::move(hits));
    } catch (...) {
        // The hits are there all the same; the next search asks the site again.
        qWarning().noquote() << "store hits:" << currentErrorText();
    }
}

template <typename Job> Task<bool> debug(BookSourcePtr source, std::shared_ptr<Logger> logger, Job job)
{
    if (!source->log && logger)
        source->log = LoggerExt::hub(logger);
    SourceHttp::setUpdater(source);
    // A script without end would hold up the next run of its source.
    co_await SourceHttp::initJsEngine(source, true, source->cancelToken.value_or(CancelToken()));
    const EngineOfRun engine(source);
    co_return co_await job();
}

// Channels are called on the pool, and by endless loops too: one toast at a time is on its way.
JsEngine::Channel toastChannel(std::chrono::seconds time = {})
{
    constexpr qsizetype kLongestToast = 500;
    return [time, isPosted = std::make_shared<std::atomic<bool>>(false)](const Json& arguments) {
        const QString text = jsChannelGetFirstArg(arguments).value_or(QString()).left(kLongestToast);
        if (!text.isEmpty() && !isPosted->exchange(true)) {
            post([time, text, isPosted] {
                *isPosted = false;
                guarded("toast of a source", [&] {
                    if (!PrefsNetwork::disableToast())
                        Screen::shared().toast(text, ToastKind::info, time);
                });
            });
        }
        return Json();
    };
}

}

Task<QList<SearchBook>> SourceHttp::search(BookSourcePtr source, QString keyword, qint64 page)
{
    setUpdater(source);
    if (source->searchUrl.isEmpty()) {
        if (source->weight != kPinnedWeight)
            source->weight = -5;
        source->updateWeight(*source);
        co_return {};
    }

    QList<SearchBook> stored = co_await Dbm::searchBook().gets(source->bookSourceUrl, keyword);
    if (!stored.isEmpty() && !stored.first().bookUrl.isEmpty()) {
        for (SearchBook& hit : stored) {
            hit.sourceWeight = source->weight;
            hit.respondTime = source->respondTime;
        }
        co_return stored;
    }

    const auto job = [source, keyword, page] { return SourceAnalyze::ana_searchBooks(source, keyword, page); };
    const QList<BookPtr> books = co_await listBooks(source, job);
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    QList<SearchBook> hits;
    for (const BookPtr& book : books) {
        SearchBook& hit = hits.emplaceBack(BookExtra::searchBook(*book));
        hit.time = now;
        hit.keyword = keyword;
        hit.sourceWeight = source->weight;
        hit.respondTime = source->respondTime;
    }
    // Not waited for, since a commit waits for the disk. Later reads find them: the database keeps the order of the calls.
    if (!hits.isEmpty())
        start(keep(hits), QStringLiteral("store hits"));
    source->updateWeight(*source);
    co_return hits;
}

Task<QList<BookPtr>> SourceHttp::discoveryBooks(BookSourcePtr source, DiscoveryChildPtr entry, qint64 page)
{
    setUpdater(source);
    return listBooks(source, [=] { return SourceAnalyze::ana_getDiscoveryBooks(source, entry, {}, false, page); });
}

Task<QList<ChapterPtr>> SourceHttp::updateBook(BookSourcePtr source, BookPtr book, SourceAnalyze::OnChapters onChapters)
{
    setUpdater(source);
    co_await initJsEngine(source);
    const auto page = co_await SourceAnalyze::ana_getBookInfo(source, book);
    co_return co_await SourceAnalyze::ana_getChapters(source, book, page, {}, false, onChapters);
}

Task<QString> SourceHttp::getChapterContent(BookSourcePtr source, ChapterPtr chapter, BookPtr book)
{
    setUpdater(source);
    co_await initJsEngine(source);
    chapter->cancelToken = book->cancelToken;
    QStringList urls;
    for (const ChapterPtr& each : book->chapters)
        urls.append(each->url);
    co_return co_await SourceAnalyze::ana_getChapterContent(source, chapter, urls);
}

Task<bool> SourceHttp::debugSource(BookSourcePtr source, QString keyword, std::shared_ptr<Logger> logger)
{
    return debug(source, logger, [=] { return SourceAnalyze::ana_debugSource(source, keyword); });
}

Task<bool> SourceHttp::debugDiscovery(BookSourcePtr source, std::shared_ptr<Logger> logger)
{
    return debug(source, logger, [=] { return SourceAnalyze::ana_debugExplore(source); });
}

Task<bool> SourceHttp::testSpeed(BookSourcePtr source)
{
    setUpdater(source);
    return SourceAnalyze::ana_testSpeed(source);
}

Task<> SourceHttp::initJsEngine(BookSourcePtr source, bool reset, CancelToken cancel)
{
    if (source->sourceJsEngine && !reset)
        co_return;
    const std::shared_ptr<JsEngine> engine = co_await SourceJsEngine::newEngine(cancel);
    // Another load may have made an engine meanwhile.
    if (source->sourceJsEngine && !reset)
        co_return;
    source->sourceJsEngine = engine;
    SourceJsEngine::setupChannels(source);
    setupMoreChannels(source);
}

void SourceHttp::disposeJsEngine(const BookSourcePtr& source) { source->sourceJsEngine.reset(); }

void SourceHttp::setupMoreChannels(const BookSourcePtr& source)
{
    if (!source->sourceJsEngine)
        return;
    JsEngine& engine = *source->sourceJsEngine;
    const auto constant = [](const QString& text) { return [text](const Json&) { return Json(text); }; };
    engine.onMessage("java_deviceID", constant(DeviceInfoExt::knownDeviceId()));
    engine.onMessage("java_androidId", constant(DeviceInfoExt::knownDeviceId()));
    engine.onMessage("java_toast", toastChannel());
    engine.onMessage("java_longToast", toastChannel(10s));
    engine.onMessage("java_getWebViewUA",
        constant(u"Mozilla/5.0 (iPhone; CPU iPhone OS 16_6 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/16.6 "
                 "Mobile/15E148 Safari/604.1 Edg/135.0.0.0"_qs));
}

Task<> SourceHttp::forgetRuns() { return RecordedRun::forgetAll(); }

void SourceHttp::setUpdater(const BookSourcePtr& source)
{
    if (source->updateWeight)
        return;
    // A book's own copy of its source may be years old: what a run didn't touch stays in the list as it is.
    source->updateWeight = [weight = source->weight, time = source->respondTime](const BookSourceFields& now) mutable {
        const auto changed = [](qint64& known, qint64 value) {
            return std::exchange(known, value) == value ? std::nullopt : std::optional(value);
        };
        const auto newWeight = changed(weight, now.weight);
        const auto newTime = changed(time, now.respondTime);
        if (newWeight || newTime)
            start(storeMarks(now.bookSourceUrl, newWeight, newTime), QStringLiteral("store a source's weight"));
    };
}

}
