// What many screens do with books: shelf, groups, names, covers, and what is stored about them.
#pragma once

#include "model/book.h"
#include "model/book_group.h"
#include "model/cache_book.h"
#include "model/chapter_content.h"

#include <functional>

namespace reader::BookUtils {

// Called once at start-up: from then on the file of a local book goes with it.
void setup();

// The library's own book of that address, or else this one: a hit of a search knows nothing of its reader.
Task<BookPtr> ownBook(BookPtr book);

// On the shelf, into the group that the user prefers for new books, or off it.
Task<> shift(BookPtr book, bool add, bool fire = true);
Task<> shifts(QList<BookPtr> books, bool add);
// Off the shelf, where the user has chosen them. Asks unless it is a single one, and calls `agreed` before they go.
Task<> shiftOut(QList<BookPtr> books, std::function<void()> agreed = {});
// Null when new books go into no group.
Task<BookGroupPtr> prefShiftGroup();

// Gives each group its books of the shelf.
void divideBooksToGroups(const QList<BookPtr>& books, const QList<BookGroupPtr>& groups);
// Null when the user chose none. The screen that shows the groups sets it.
inline std::function<Task<BookGroupPtr>()> chooseGroup;
Task<> moveBookToGroup(BookPtr book);
// False when the user chose none.
Task<bool> moveBooksToGroup(QList<BookPtr> books);
Task<> moveBooksTo(QList<BookPtr> books, BookGroupPtr group);
// Asks first. Books on the shelf stay unless forced. Gives the addresses of those that went.
Task<QStringList> removeBooks(QList<BookPtr> books, bool force = false);

// True when the user confirmed.
Task<bool> rename(BookPtr book);
Task<> changeCover(BookPtr book);
// For a cover that is gone for good.
Task<> changeToDefaultCoverWhenError(BookPtr book);
QString defaultCover();

// What follows from the loaded table of contents.
void noteLatest(Book& book, const BookFields& before);
// Stores that, and what else the load has changed in the book.
Task<> updateBookInfo(BookPtr book, BookFields before);
// Stores the loaded table of contents in place of the old one, as `ChapterDbm::replaceAll` does.
Task<> updateDbChapters(BookPtr book, QHash<QString, QString> formerUrls);
// Older versions kept such a text where they had found none.
bool isPlaceholder(const QString& text);
// The texts that are kept of chapters. Where they can't be read or written, books are read without them.
Task<std::optional<ChapterContent>> keptText(ChapterPtr chapter);
Task<> keepTexts(QList<ChapterContent> texts);
// Marks the chapters whose text is stored. Gives how many marks changed.
Task<qint64> updateGains(BookPtr book);

// Caching for reading offline.
Task<CacheBookPtr> toggleCache(BookPtr book, std::function<void()> onSuccess = {}, bool showDialog = true, bool showToast = true);
Task<CacheBookPtr> startCache(BookPtr book);

// The reading positions of all books as a file for other devices, at most once a minute.
Task<> exportReadRecord();

}
