// The books: those on the shelf, those in the reading history, and those that were only looked at.
//
// Writes that take a book change the object too; when one fails, what the user asked for is taken back there. Unless said
// otherwise they return how many rows changed.
#pragma once

#include "model/book.h"
#include "model/book_group.h"
#include "model/book_props.h"
#include "model/book_read_status.h"
#include "model/fetch.h"
#include "model/new_places.h"
#include "model/speech_record.h"
#include "store/database.h"

#include <QStringList>

#include <functional>

namespace reader {

class MyProgress;

// What is counted by a book's chapters.
struct PlacesInChapters {
    // With where it is read, and what was to be heard next.
    BookFields book;
    std::optional<SpeechRecord> heard;
    QList<Bookmark> bookmarks;
};

class BookDbm {
public:
    using Books = QList<BookPtr>;
    using Columns = store::Partial<BookFields>;

    explicit BookDbm(std::shared_ptr<store::Database> database) : m_database(std::move(database)) { }

    // --- Reading

    // Without a fetch every book, in no order.
    Task<Books> gets(std::optional<BookFetch> fetch = std::nullopt) const;
    Task<qint64> total(std::optional<BookFetch> fetch = std::nullopt) const;
    Task<qint64> count() const;
    // How many books and groups have the picture as their own cover.
    Task<qint64> countOfCover(QString url) const;
    // Null when there is none.
    Task<BookPtr> get(QString bookUrl) const;
    Task<Books> getsBy(QString name) const;
    // Among several of this name one on the shelf, and the one read last.
    Task<BookPtr> getBy(QString name) const;
    // The addresses of those made from files that were called so, also with the name of a folder in front, and of those at these
    // addresses. Rows that can't be read count, too.
    Task<QStringList> getFiles(QStringList fileNames, QStringList bookUrls) const;
    Task<Books> getUrls(QStringList bookUrls, std::optional<bool> shelf = std::nullopt) const;
    // The names by which a voice or a cleaning rule that was made for the book finds it: of the former ones those that no other
    // book has by now.
    Task<QStringList> namesOf(BookFields book) const;
    // What the scope of a cleaning rule is looked for in.
    Task<QStringList> scopesOf(BookFields book) const;
    // These columns of every book, as a list of objects.
    Task<Json> getKeyValues(QList<QByteArray> columns) const;

    static store::Sql conditionOf(const std::optional<BookFetch>& fetch);
    static QByteArray clausesOf(const BookFetch& fetch);

    // --- Adding and replacing

    // Puts the book on the shelf. Here and in `record` a stored book keeps all else as it is.
    Task<qint64> add(BookPtr book, bool fire = true, BookGroupPtr group = nullptr) const;
    // The same for a book that may have been deleted: it doesn't come back.
    Task<qint64> shelve(QString bookUrl, BookGroupPtr group = nullptr) const;
    Task<qint64> addAll(Books books, BookGroupPtr group = nullptr) const;
    // Stores the books as they are, in place of those with the same address.
    Task<> upsertAll(Books books) const;
    // Adds somebody's list: a stored book keeps all that it has, and comes to the shelf if it is there in the list.
    Task<> mergeAll(Books books) const;
    // Notes that the book is being read, also one that is not on the shelf.
    Task<qint64> record(BookPtr book) const;
    // Another edition takes the old book's row and reading state.
    Task<qint64> replace(QString oldBookUrl, BookPtr book) const;
    // Another edition goes on where the old book is read and heard, with its bookmarks and what was read, and takes its place
    // on the shelf: all of it is stored, or nothing.
    Task<qint64> goOnWith(BookPtr edition, QString oldBookUrl, NewPlaces places) const;
    // Stores the whole book over its row.
    Task<qint64> upgrade(BookPtr book) const;

    // --- Reading progress

    // Notes where the book is read, also in characters if the page has text. With `reachedAt`, the time when the reader came
    // there, not over a later one that another device has brought.
    Task<qint64> read(BookPtr book, qint64 index, qint64 position, std::optional<BookProps::Place> place = {},
        std::optional<qint64> reachedAt = {}) const;
    // An audio book is read as far as it is heard. The voice may have an older list of chapters than the library.
    Task<qint64> hear(BookPtr book, ChapterPtr chapter) const;
    // The chapter that was read last has another place now, as the book has it. Nothing happens when another was read since.
    Task<qint64> moveProgress(BookPtr book, qint64 from) const;
    Task<qint64> markRead(BookPtr book, BookReadStatus status) const;
    Task<qint64> toggleFinished(BookPtr book) const;
    Task<qint64> removeRedDot(BookPtr book) const;

    // --- Single fields

    Task<qint64> update(QString bookUrl, Columns columns) const;
    // Each row names its book by `bookUrl`; others are skipped.
    Task<qint64> updateMulti(QList<Columns> rows) const;
    // What a load has found: the fields that differ from those that the object held before it.
    Task<qint64> updateBookInfo(BookPtr book, BookFields before) const;
    // Loads leave the name alone from then on.
    Task<qint64> rename(BookPtr book, QString name) const;
    Task<qint64> updateChapterNum(QString bookUrl, qint64 count) const;
    Task<qint64> updateConfig(BookPtr book) const;
    // The converted texts of all books are made anew.
    Task<qint64> forgetConversions() const;
    // Changes one of the book's own settings; the others stay as they are in the library.
    Task<qint64> setConfig(QString bookUrl, QByteArray key, Json value) const;
    // The chapters of a file, which the object has by now, take the place of the old ones, with what else the file tells. Read
    // marks go along by `formerUrls`, as in ChapterDbm::replaceAll. `move` finds the new places of all that the library has by
    // then; it runs on the worker.
    Task<qint64> changeChapters(
        BookPtr book, BookFields before, QHash<QString, QString> formerUrls, std::function<void(PlacesInChapters&)> move) const;
    // The local books on the shelf whose chapters are still to be made of their files.
    Task<QStringList> getUncut() const;
    // The program tries one that it left when it ended. After two such tries the book is no longer among them.
    Task<qint64> retryUncut(QString bookUrl) const;
    // Marks such a book, or takes the mark away.
    Task<qint64> setUncut(QString bookUrl, bool isUncut) const;
    Task<qint64> changeCover(BookPtr book, QString url) const;
    // Keeps a copy of the source with the book.
    Task<qint64> saveSource(BookPtr book, BookSourcePtr source) const;
    // Hands all books of a source its new address, name and rules.
    Task<qint64> updateSource(BookSourcePtr source, QString oldOrigin) const;
    // The same within another write.
    static qint64 updateSource(store::Connection& connection, const BookSourceFields& source, const QString& oldOrigin);
    Task<qint64> move(Books books, BookGroupPtr group) const;
    Task<qint64> togglePin(BookPtr book) const;
    Task<qint64> changePinMulti(QStringList bookUrls, bool pin) const;

    // --- Removing. A book that is neither on the shelf nor in the history goes with all its data. Functions that end
    // in 2 take addresses and change no object. Those that may take a while tell how far they are, from 0 to 1.

    using Report = std::function<void(double)>;
    Task<qint64> removeShelf(BookPtr book) const;
    Task<qint64> removeShelf2(QString bookUrl) const;
    Task<qint64> removeShelves(Books books, Report report = {}) const;
    Task<qint64> removeShelves2(QStringList bookUrls, Report report = {}) const;
    Task<qint64> removeHistory(BookPtr book) const;
    Task<qint64> removeHistory2(QString bookUrl) const;
    Task<qint64> removeHistories2(QStringList bookUrls) const;
    Task<qint64> removeUnlinks(Report report = {}) const;
    // Deletes the books with all their data and local files.
    Task<qint64> deleteAll(QStringList bookUrls, Report report = {}) const;

    // Frees the space of texts that were neither read nor stored for 30 days, and that nobody wanted to have offline. Books that
    // aren't on the shelf lose their tables of contents, too. What nothing would load again stays: the texts of finished books,
    // and of local ones whose file is gone. Returns how many books lost something.
    Task<qint64> removeExpiredHistories(std::shared_ptr<MyProgress> progress) const;
    // Removes what belongs to no book at all. Returns how many books' data went, counted for each table.
    Task<qint64> removeUnlinkDatas(std::shared_ptr<MyProgress> progress) const;
    // What each of the two would remove now: how many books have something to lose, and its size in bytes.
    struct Removable {
        qint64 books = 0;
        qint64 size = 0;
    };
    Task<Removable> expired() const;
    Task<Removable> unlinked() const;
    // While a library that was set aside as damaged lies there, neither expired nor unlinked data is removed: what is left of its
    // books may be needed.
    Task<bool> isSetAside() const;

    // Ends what still loads chapters for these books, which are about to be deleted. Set by those who load.
    inline static std::function<void(const QStringList&)> endLoads;
    // Deletes the local file of a deleted book, if it has one. Set by those who keep the files.
    inline static std::function<Task<>(BookPtr)> deleteLocalFile;

private:
    std::shared_ptr<store::Database> m_database;
};

}
