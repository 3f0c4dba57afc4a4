// The way into the library: a manager for each table, taken from here at each use.
//
//     const auto books = co_await Dbm::book().gets();
//
// A manager writes, waits, and then fires the event that tells open screens. It fails when SQLite does. One that is kept
// across a repair fails too: its file is closed. Belongs to the interface thread.
#pragma once

#include "base/task.h"

#include <memory>

namespace reader::store {
class ReaderDatabase;
}

namespace reader {

class BookDbm;
class BookGroupDbm;
class BookSourceDbm;
class BookmarkDbm;
class CacheBookDbm;
class ChapterContentDbm;
class ChapterDbm;
class CrashSourceDbm;
class DialogRecordDbm;
class DiscoveryDbm;
class DownTaskDbm;
class EngineDbm;
class FavoriteDbm;
class HistoryDbm;
class InterceptorDbm;
class NoticeRecordDbm;
class ReadRecordDbm;
class ReplaceRuleDbm;
class RoleRuleDbm;
class RssSourceDbm;
class SearchBookDbm;
class SearchKeywordDbm;
class SpeechRecordDbm;
class TtsProviderDbm;
class TtsVoiceDbm;
class TxtTocRuleDbm;
class WebDavItemDbm;

namespace Dbm {

BookDbm book();
BookGroupDbm group();
BookSourceDbm bookSource();
BookmarkDbm bookmark();
CacheBookDbm cacheBook();
ChapterDbm chapter();
ChapterContentDbm content();
CrashSourceDbm crashSource();
DialogRecordDbm dialogRecord();
NoticeRecordDbm noticeRecord();
DiscoveryDbm discovery();
DownTaskDbm downTask();
EngineDbm engine();
FavoriteDbm favorite();
HistoryDbm history();
InterceptorDbm interceptor();
ReadRecordDbm readRecord();
ReplaceRuleDbm replaceRule();
RoleRuleDbm roleRule();
RssSourceDbm rssSource();
SearchBookDbm searchBook();
SearchKeywordDbm searchKeyword();
SpeechRecordDbm speechRecord();
TtsProviderDbm ttsProvider();
TtsVoiceDbm ttsVoice();
TxtTocRuleDbm txtTocRule();
WebDavItemDbm webdavItem();

// The two files: books, sources and settings in the first, chapter texts and reading records in the second. They are
// opened at their first statement.
std::shared_ptr<store::ReaderDatabase> dataDatabase();
std::shared_ptr<store::ReaderDatabase> contentDatabase();

// Compacts and closes the files that are in use, so that they can be copied or replaced. The next use opens them again.
// Never fails.
Task<> repairAll();

}

}
