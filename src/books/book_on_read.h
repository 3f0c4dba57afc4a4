// What can be done with a book, whatever its family: its contents and chapters are loaded and cleaned here, it becomes a file for
// others, changes its source, and counts the time that is spent with it.
//
// From the interface thread. Loads never fail: what can't be loaded stays as it was, or stays empty.
#pragma once

#include "base/book_family.h"
#include "base/cancel_token.h"
#include "model/book.h"
#include "model/read_record.h"

#include <QDateTime>

#include <functional>

namespace reader {

class LongJob;
enum class BookUse;

namespace BookOnRead {

BookFamily family(const BookFields& book);
bool isWeb(const BookFields& book);
// The cover comes out of the book's file.
bool coverEmbedded(const BookFields& book);
// Names where the book comes from.
QString displayOrigin(const BookFields& book);
// Names the book's tile on the shelf.
QString shelfKey(const BookFields& book);

// The stored table of contents, or else a loaded one.
Task<QList<ChapterPtr>> api_getChapters(BookPtr book);
// Whether its site may be asked for new chapters: not again within two minutes.
bool mayBeChecked(const BookFields& book);
// Looks for new chapters when it may. The time of the last check is then the current one, unless the site didn't give any.
Task<QList<ChapterPtr>> api_upgradeChapters(BookPtr book, bool toast = false);
// Looks at the site's list at once, for whoever misses a chapter: it may have another address by now.
Task<> findMoved(QString bookUrl, std::optional<CancelToken> cancel = {});
// The chapter with its processed title and text, from memory, the cache, or the book's family. With `onlyDb` nothing is
// fetched.
Task<ChapterPtr> api_getChapterContent(BookPtr book, ChapterPtr chapter, bool onlyDb = false);
// Loads a novel's chapter that somebody waits for, and that its source didn't give, from its page, if the user wants that.
Task<> api_tryWeb(BookPtr book, ChapterPtr chapter);
// Whether a chapter's text is in the cache now. `refused`: its site gave no page, and may do so later.
enum class Cached { now, missing, refused };
// Puts the raw text into the cache, for later: no load of a page is disturbed, and the chapter itself stays empty. Fails only
// when it can't be stored.
Task<Cached> api_cacheChapter(BookPtr book, ChapterPtr chapter);
// The chapter there, and two on each side.
Task<> preloadAt(BookPtr book, qint64 index);
// The chapters that the library has by now take the place of the copy's own. Who turns its pages stays in the chapter.
Task<> takeEdition(BookPtr book, BookUse use);
// Where the chapter with the address stands; -1: nowhere.
qint64 placeOf(const Book& book, const QString& url);
// Puts the position on the chapter with the remembered title, unless it is on one.
void calibrate(Book& book);
// The same, also in the library, for chapters that may be numbered otherwise. The place is right before the first wait.
Task<> findPlace(BookPtr book);

// One load of a book's chapters, from when it is wanted: it may still have to wait for others.
class Load {
public:
    explicit Load(QString bookUrl);
    ~Load();
    Q_DISABLE_COPY_MOVE(Load)
    const CancelToken& token() const { return m_token; }
    const Deferred<>& ended() const { return m_ended; }

private:
    QString m_bookUrl;
    CancelToken m_token;
    Deferred<> m_ended;
};
// Loads of these books' chapters store nothing more: the books are being removed, or their files replaced.
void endLoads(const QStringList& bookUrls);
// The same, for who replaces the chapters: waits for a load that may be in the middle of storing them.
Task<> loadsEnded(QString bookUrl);

// Cancels the book's requests; after a reset it can make new ones.
void resetNetwork(Book& book);
void cancelNetwork(Book& book);

// Told the address of each book whose table of contents may have changed, also when it has not.
Subscription onToc(std::function<void(const QString& bookUrl)> listener);

// Works out `enabledRules` when they are missing. When rules or conversion are others than those of the stored texts,
// these are forgotten.
Task<> getEnabledRules(BookPtr book);
// The book's enabled rules that are for its titles, and for its texts.
QList<ReplaceRule> titleRules(const Book& book);
QList<ReplaceRule> contentRules(const Book& book);
// Fills in `pureName` and each chapter's `pureTitle` where they are missing.
Task<> pureChapterTitles(BookPtr book);
// The same for stored chapters, whose titles are as they came. Tells it if that changes any.
Task<> showPureTitles(BookPtr book);

// Exports the book as a text file, to a place that the user picks. Asks first when chapters are missing.
Task<> export_(BookPtr book);
// Every chapter's title and text. False when the file couldn't be written completely.
Task<bool> saveTo(BookPtr book, QString path);
// The export of many books, for the page from which they come.
LongJob& exportJob();
// Shares the books' addresses and sources, for another reader to import.
Task<> shareList(QList<BookPtr> books);
// Exports the books as text files in one zip, to a place that the user picks first. Books without any text are left out. Gives
// the names of those that were exported.
Task<QStringList> exports(QList<BookPtr> books);

// Lets the user choose another source or table of contents. Gives the book to go on with, or null when nothing changed.
Task<BookPtr> changeSource(BookPtr book);

// The time that is spent with a book, in one record for each hour. Whoever shows a book starts a record, updates it every
// minute, pauses it while the book is out of sight and ends it. Start, update and resume give the record to go on with.
//
// `type` is 0 for reading, 1 for listening. Goes on with this hour's record unless forced.
Task<ReadRecord> durationRecordStart(BookPtr book, qint64 type, bool force = false);
Task<ReadRecord> durationRecordUpdate(BookPtr book, ReadRecord record, QDateTime time, bool forceRestart = false);
Task<ReadRecord> durationRecordPause(ReadRecord record, QDateTime time = QDateTime::currentDateTime());
Task<ReadRecord> durationRecordResume(BookPtr book, ReadRecord record, QDateTime time = QDateTime::currentDateTime());
// The computer slept in between, unless the record was paused anyway.
Task<ReadRecord> durationRecordSkip(BookPtr book, ReadRecord record, QDateTime from, QDateTime to);
Task<ReadRecord> durationRecordEnd(ReadRecord record, QDateTime now = QDateTime::currentDateTime());

}

namespace ChapterOnRead {

// Forgets the texts, so that they are loaded anew. One from a site stays in the cache until a new one has come.
Task<> clearCache(ChapterPtr chapter);

}

}
