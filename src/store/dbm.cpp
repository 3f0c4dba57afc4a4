/*
 * Gives out table managers, each bound to one of two databases that are made at the first call for
 * them and shared from then on. Single jobs go straight to the database's worker. Work on a whole
 * file (compacting, giving back pages, replacing, copying) first takes a turn in one queue and
 * holds it to the end, so that two such works don't mix. The pointers and the flag have no lock
 * and must be touched on the interface thread alone.
 */
#include "store/dbm.h"

#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/bookmark_dbm.h"
#include "store/cache_book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/crash_source_dbm.h"
#include "store/dialog_record_dbm.h"
#include "store/discovery_dbm.h"
#include "store/down_task_dbm.h"
#include "store/engine_dbm.h"
#include "store/favorite_dbm.h"
#include "store/file_copy.h"
#include "store/free_pages.h"
#include "store/history_dbm.h"
#include "store/interceptor_dbm.h"
#include "store/notice_record_dbm.h"
#include "store/read_record_dbm.h"
#include "store/reader_database.h"
#include "store/replace_rule_dbm.h"
#include "store/role_rule_dbm.h"
#include "store/rss_source_dbm.h"
#include "store/search_book_dbm.h"
#include "store/search_keyword_dbm.h"
#include "store/speech_record_dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "store/txt_toc_rule_dbm.h"
#include "store/web_dav_item_dbm.h"

#include "base/executors.h"
#include "settings/folder.h"

#include <QFileInfo>

#include <future>

namespace reader {

namespace {

QString dataPath() { return Folder::data().filePath(QStringLiteral("reader.sqlite")); }
QString contentPath() { return Folder::content().filePath(QStringLiteral("content.sqlite")); }

std::shared_ptr<store::ReaderDatabase> s_data;
std::shared_ptr<store::ReaderDatabase> s_content;

// The workers use the tables, which go when the program ends. Calls under way hold the databases, too, and nobody ends them.
void letGo()
{
    // Closing is a job like the others and runs behind those already handed over. The wait also
    // keeps the promise on this stack alive while the worker's lambda refers to it.
    for (auto* database : {&s_data, &s_content}) {
        if (!*database)
            continue;
        std::promise<void> isClosed;
        start((*database)->whileClosed([&] { isClosed.set_value(); }), QStringLiteral("closing the library"));
        isClosed.get_future().wait();
        database->reset();
    }
}

void letGoAtTheEnd()
{
    // A static is initialised once, so the routine is added a single time however often a database
    // is asked for.
    static const bool isAdded = (qAddPostRoutine(letGo), true);
    Q_UNUSED(isAdded)
}

// The presets of an empty library are added to the file that is open.
bool s_enginesFilled = false;

// Closing a file would end the copy that is made of it.
SerialExecutor& wholeFiles()
{
    static SerialExecutor executor;
    return executor;
}

// An error in the job is logged and goes no further, so repairBoth still comes to the second file.
// The file is closed either way, and the next job opens it anew.
Task<> compact(std::shared_ptr<store::ReaderDatabase> database)
{
    try {
        co_await database->run([](store::Connection& c) {
            store::FreePages::giveBack(c);
            c.execute("PRAGMA wal_checkpoint(TRUNCATE);");
            c.execute("pragma journal_mode = DELETE;");
        });
    } catch (...) {
        qWarning().noquote() << "--> repair failed: " + currentErrorText();
    }
    co_await database->whileClosed([] { });
}

Task<> repairBoth()
{
    const auto turn = co_await wholeFiles().turn();
    // Looks at the pointers themselves: dataDatabase() would make a database that nobody has used
    // yet.
    if (s_data)
        co_await compact(s_data);
    if (s_content)
        co_await compact(s_content);
    s_enginesFilled = false;
}

Task<> giveBackBoth()
{
    const auto turn = co_await wholeFiles().turn();
    for (const auto& database : {s_data, s_content}) {
        if (database)
            co_await database->run(store::FreePages::giveBackMany);
    }
}

// Ends on the worker, where it began.
struct CopyUnderWay {
    std::unique_ptr<store::FileCopy> copy;
    bool isDone = false;
    double progress = 0;
    Dbm::FileState state;

    void step(store::Connection& connection, const QString& source, const QString& target, const CancelToken& cancel)
    {
        // Cancelling goes the way of an error: the copy is dropped here on the worker, while its
        // connection is still open, and the exception travels on to the caller of copyFile.
        try {
            cancel.throwIfCancelled();
            if (!copy)
                copy = std::make_unique<store::FileCopy>(connection, target);
            isDone = copy->step();
            progress = copy->progress();
        } catch (...) {
            copy.reset();
            throw;
        }
        if (isDone) {
            copy.reset();
            // Read in the same job as the last step, so no other job of this database can write in
            // between.
            state = Dbm::FileState::of(source);
        }
    }
};

}

std::shared_ptr<store::ReaderDatabase> Dbm::dataDatabase()
{
    letGoAtTheEnd();
    if (!s_data)
        s_data = std::make_shared<store::DataDatabase>();
    return s_data;
}

std::shared_ptr<store::ReaderDatabase> Dbm::contentDatabase()
{
    letGoAtTheEnd();
    if (!s_content)
        s_content = std::make_shared<store::ContentDatabase>(contentPath());
    return s_content;
}

Task<> Dbm::repairAll()
{
    static SharedLoad<> repair;
    return repair.run(repairBoth);
}

Task<> Dbm::repair(std::shared_ptr<store::ReaderDatabase> database)
{
    const auto turn = co_await wholeFiles().turn();
    co_await compact(database);
}

void Dbm::giveBackSpace() { start(giveBackBoth(), QStringLiteral("giving back the room of what was deleted")); }

// The two workers meet at the gate. The content's closes its file, reports that and stands still;
// the other closes its own, waits for the report, runs the job and lets the first go on. Both
// closings must be under way before the first wait here, or the content's worker would wait for a
// job that never begins.
Task<> Dbm::whileClosed(std::function<void()> job)
{
    const auto turn = co_await wholeFiles().turn();
    struct Gate {
        std::promise<void> contentIsClosed, isDone;
    };
    const auto gate = std::make_shared<Gate>();
    // The content's worker stands still until the other one has done the job.
    const auto content = share(contentDatabase()->whileClosed([gate] {
        gate->contentIsClosed.set_value();
        gate->isDone.get_future().wait();
    }));
    const auto data = share(dataDatabase()->whileClosed([gate, job = std::move(job)] {
        // Set up before the job, so that one that throws still frees the content's worker.
        const auto end = qScopeGuard([&] { gate->isDone.set_value(); });
        gate->contentIsClosed.get_future().wait();
        job();
    }));
    // This succeeds even when the job throws, so the flag is reset before the job's exception
    // comes out of the second wait.
    co_await content;
    s_enginesFilled = false;
    co_await data;
}

Dbm::FileState Dbm::FileState::of(const QString& path)
{
    const QFileInfo info(path);
    return {info.size(), info.lastModified()};
}

Task<Dbm::FileState> Dbm::copyFile(
    std::shared_ptr<store::ReaderDatabase> database, QString target, std::function<void(double)> progress, CancelToken cancel)
{
    const auto turn = co_await wholeFiles().turn();
    const QString source = database == s_content ? contentPath() : dataPath();
    const auto copy = std::make_shared<CopyUnderWay>();
    // Each step is a job of its own, so other jobs get in between. With 2500 pages and 1000 a
    // step, the progress is 0.4, 0.8 and 1, unless writes change the count meanwhile.
    while (!copy->isDone) {
        co_await database->run([=](store::Connection& c) { copy->step(c, source, target, cancel); });
        if (progress)
            progress(copy->progress);
    }
    co_return copy->state;
}

// Each call makes a new manager around the shared database. Only content() and readRecord() take
// the second file.
BookDbm Dbm::book() { return BookDbm(dataDatabase()); }
BookGroupDbm Dbm::group() { return BookGroupDbm(dataDatabase()); }
BookSourceDbm Dbm::bookSource() { return BookSourceDbm(dataDatabase()); }
BookmarkDbm Dbm::bookmark() { return BookmarkDbm(dataDatabase()); }
CacheBookDbm Dbm::cacheBook() { return CacheBookDbm(dataDatabase()); }
ChapterDbm Dbm::chapter() { return ChapterDbm(dataDatabase()); }
ChapterContentDbm Dbm::content() { return ChapterContentDbm(contentDatabase()); }
CrashSourceDbm Dbm::crashSource() { return CrashSourceDbm(dataDatabase()); }
DialogRecordDbm Dbm::dialogRecord() { return DialogRecordDbm(dataDatabase()); }
NoticeRecordDbm Dbm::noticeRecord() { return NoticeRecordDbm(dataDatabase()); }
DiscoveryDbm Dbm::discovery() { return DiscoveryDbm(dataDatabase()); }
DownTaskDbm Dbm::downTask() { return DownTaskDbm(dataDatabase()); }
FavoriteDbm Dbm::favorite() { return FavoriteDbm(dataDatabase()); }
HistoryDbm Dbm::history() { return HistoryDbm(dataDatabase()); }
InterceptorDbm Dbm::interceptor() { return InterceptorDbm(dataDatabase()); }
ReadRecordDbm Dbm::readRecord() { return ReadRecordDbm(contentDatabase()); }
ReplaceRuleDbm Dbm::replaceRule() { return ReplaceRuleDbm(dataDatabase()); }
RoleRuleDbm Dbm::roleRule() { return RoleRuleDbm(dataDatabase()); }
RssSourceDbm Dbm::rssSource() { return RssSourceDbm(dataDatabase()); }
SearchBookDbm Dbm::searchBook() { return SearchBookDbm(dataDatabase()); }
SearchKeywordDbm Dbm::searchKeyword() { return SearchKeywordDbm(dataDatabase()); }
SpeechRecordDbm Dbm::speechRecord() { return SpeechRecordDbm(dataDatabase()); }
TtsProviderDbm Dbm::ttsProvider() { return TtsProviderDbm(dataDatabase()); }
TtsVoiceDbm Dbm::ttsVoice() { return TtsVoiceDbm(dataDatabase()); }
TxtTocRuleDbm Dbm::txtTocRule() { return TxtTocRuleDbm(dataDatabase()); }
WebDavItemDbm Dbm::webdavItem() { return WebDavItemDbm(dataDatabase()); }

// Whoever opens an empty library finds the presets: they are in before the caller's first look.
EngineDbm Dbm::engine()
{
    const EngineDbm manager(dataDatabase());
    // The flag is set before the filling has run, so a second call doesn't start another.
    if (!std::exchange(s_enginesFilled, true))
        start(manager.addDefaults(), QStringLiteral("search engines"));
    return manager;
}

}
