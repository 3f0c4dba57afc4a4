// The way into the library: a manager for each table, taken from here at each use.
//
//     const auto books = co_await Dbm::book().gets();
//
// A manager writes, waits, and then fires the event that tells open screens. It fails when SQLite does. Belongs to the
// interface thread.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <QDateTime>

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

// Work on a whole file comes one after another. Whoever reads or writes meanwhile waits a moment and loses nothing.

// Compacts the files that are in use, where that is worth it. Never fails.
Task<> repairAll();
Task<> repair(std::shared_ptr<store::ReaderDatabase> database);

// After a large deletion: the disk gets the room back, soon.
void giveBackSpace();

// Runs the job on a thread of its own while both files are closed: the one place where they may be replaced.
Task<> whileClosed(std::function<void()> job);

// Which state of a file it is.
struct FileState {
    qint64 size = 0;
    QDateTime modified;
    static FileState of(const QString& path);
    bool operator==(const FileState&) const = default;
};
// Writes a copy of the database, and gives the state of the file that it shows.
Task<FileState> copyFile(std::shared_ptr<store::ReaderDatabase> database, QString target,
    std::function<void(double)> progress = {}, CancelToken cancel = {});

}

}
