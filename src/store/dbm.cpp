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

#include "settings/folder.h"

namespace reader {

namespace {

std::shared_ptr<store::ReaderDatabase> s_data;
std::shared_ptr<store::ReaderDatabase> s_content;

Task<> repair(std::shared_ptr<store::ReaderDatabase> database)
{
    try {
        co_await database->run([](store::Connection& c) {
            c.execute("VACUUM;");
            c.execute("PRAGMA wal_checkpoint(TRUNCATE);");
            c.execute("pragma journal_mode = DELETE;");
        });
    } catch (...) {
        qWarning().noquote() << "--> repair failed: " + currentErrorText();
    }
    co_await database->close();
}

Task<> repairBoth()
{
    if (s_data)
        co_await repair(s_data);
    if (s_content)
        co_await repair(s_content);
    s_data.reset();
    s_content.reset();
    // The system may still hold the files for a moment.
    co_await sleepFor(std::chrono::seconds(1));
}

}

std::shared_ptr<store::ReaderDatabase> Dbm::dataDatabase()
{
    if (!s_data)
        s_data = std::make_shared<store::DataDatabase>();
    return s_data;
}

std::shared_ptr<store::ReaderDatabase> Dbm::contentDatabase()
{
    if (!s_content)
        s_content = std::make_shared<store::ContentDatabase>(Folder::content().filePath(QStringLiteral("content.sqlite")));
    return s_content;
}

Task<> Dbm::repairAll()
{
    static SharedLoad<> repair;
    return repair.run(repairBoth);
}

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
    static std::weak_ptr<store::Database> lastFilled;
    const EngineDbm manager(dataDatabase());
    if (lastFilled.lock() != s_data) {
        lastFilled = s_data;
        start(manager.addDefaults(), QStringLiteral("search engines"));
    }
    return manager;
}

}
