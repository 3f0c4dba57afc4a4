// The tables of the library, each declared once.
//
// Chapter texts, what is known of them and reading records are used only in the content file, all others only in the data file.
#pragma once

#include "store/table.h"

namespace reader {
// The records are only declared here, so a file can name a table without taking in the models. To
// work with the rows it must include the record's own header.
struct BookFields;
struct BookGroupFields;
struct BookSourceFields;
struct BookTexts;
struct Bookmark;
struct CacheBookFields;
struct ChapterContent;
struct ChapterFields;
struct CrashSource;
struct DialogRecord;
struct DictRule;
struct Discovery;
struct DownTaskFields;
struct HttpTts;
struct Interceptor;
struct KeyboardAssist;
struct ReadRecord;
struct ReplaceRule;
struct RoleRule;
struct RoomMasterTable;
struct RssArticleFields;
struct RssReadRecord;
struct RssSourceFields;
struct RssStar;
struct RssSub;
struct SearchBook;
struct SearchKeyword;
struct Site;
struct SpeechRecord;
struct TtsProviderFields;
struct TtsVoice;
struct TxtTocRule;
struct WebDavItem;
}

namespace reader::store {
// These records belong to the store's namespace; declared in the outer one, they would be other
// types.
struct Cache;
struct Cookie;
struct Server;
}

namespace reader::store::tables {

// A const object at namespace scope is private to its file by default. With extern, the whole
// program shares one object for each table. Their order of construction between files isn't fixed,
// so no other global may read them while it is being built.
extern const Table<BookFields> books;
extern const Table<BookGroupFields> bookGroups;
extern const Table<BookSourceFields> bookSources;
extern const Table<BookTexts> bookTexts;
extern const Table<Bookmark> bookmarks;
extern const Table<Cache> caches;
extern const Table<CacheBookFields> cacheBook;
extern const Table<ChapterFields> chapters;
extern const Table<ChapterContent> chapterContents;
extern const Table<Cookie> cookies;
extern const Table<CrashSource> crashSource;
extern const Table<DialogRecord> dialogRecords;
extern const Table<DictRule> dictRules;
extern const Table<Discovery> discoveries;
extern const Table<DownTaskFields> downTask;
// Shares its record with histories and favorites, so the compiler can't notice when the wrong one
// of the three is passed to siteRows::add().
extern const Table<Site> engines;
extern const Table<Site> histories;
extern const Table<HttpTts> httpTTS;
extern const Table<Interceptor> interceptors;
extern const Table<KeyboardAssist> keyboardAssists;
// Has the same record as dialogRecords, with the same risk of a mix-up.
extern const Table<DialogRecord> noticeRecords;
extern const Table<ReadRecord> readRecord;
extern const Table<ReplaceRule> replaceRules;
extern const Table<RoleRule> roleRules;
extern const Table<RoomMasterTable> roomMasterTable;
extern const Table<RssArticleFields> rssArticles;
extern const Table<RssReadRecord> rssReadRecords;
extern const Table<RssSourceFields> rssSources;
extern const Table<RssStar> rssStars;
extern const Table<RssSub> rssSubs;
extern const Table<SearchBook> searchBook;
extern const Table<SearchKeyword> searchKeywords;
extern const Table<Server> servers;
extern const Table<Site> favorites;
// SpeechRecordDbm also names this table and its columns in SQL of its own, so a new name must be
// changed there too.
extern const Table<SpeechRecord> speechRecord;
extern const Table<TtsProviderFields> ttsProvider;
extern const Table<TxtTocRule> txtTocRules;
extern const Table<TtsVoice> voice;
extern const Table<WebDavItem> webdavItems;

}
