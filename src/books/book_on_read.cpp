/*
 * Brings a book's chapters from memory, the library, its file or its site, and keeps the reading
 * place on the right chapter when the list changes. `api_getChapters` and `api_upgradeChapters`
 * both end in `loadChapters`, which lets one load run for a book object while later callers wait
 * on its `chaptersTask`. Beside that, a `Load` object enters each wanted load in a table by
 * address, through which others can cancel it or wait for its end. Listeners hear of changed lists
 * through `TocEvent`.
 */
#include "books/book_on_read.h"

#include "base/event_bus.h"
#include "base/screen.h"
#include "base/string_ext.h"
#include "books/book_format.h"
#include "books/book_utils.h"
#include "books/file_chapters.h"
#include "books/followed_book.h"
#include "books/same_chapter.h"
#include "books/toc_load.h"
#include "model/book_props.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QRandomGenerator>

namespace reader {

using namespace std::chrono_literals;

namespace {

// A site is asked for new chapters of a book no more often.
constexpr qint64 kCheckInterval = 120'000;

// The loads under way, by the addresses of their books.
QMultiHash<QString, const BookOnRead::Load*>& loads()
{
    // One address may have several entries at once: `findMoved` holds a `Load` of its own while
    // `api_upgradeChapters` makes another for the same book.
    static QMultiHash<QString, const BookOnRead::Load*> loads;
    return loads;
}

// One load at a time for each book; later callers wait for it. False when it failed.
Task<bool> loadChapters(BookPtr book, CancelToken load)
{
    if (book->chaptersTask) {
        co_await *book->chaptersTask;
        co_return true;
    }
    // Nothing new comes from a site. A local file may have to be read all the same.
    if (book->canUpdate == 0 && isNetwork(BookOnRead::family(*book)) && !book->chapters.isEmpty()) {
        co_await sleepFor(2s);
        co_return true;
    }
    const Deferred<> done;
    book->chaptersTask = done;
    book->chaptersLoading = true;
    bool isLoaded = false;
    try {
        // Only families with a line in the format table are read from a file; the rest go to the
        // site's table of contents.
        if (BookFormat::of(BookOnRead::family(*book))) {
            co_await FileChapters::load(book);
            co_await BookOnRead::pureChapterTitles(book);
        } else {
            co_await TocLoad::run(book, load);
        }
        isLoaded = true;
    } catch (...) {
        qWarning().noquote() << "loading the chapters of" << book->name + ':' << currentErrorText();
    }
    Event::bus().fire(TocEvent {book->bookUrl});
    book->chaptersLoading = false;
    // Cleared before the waiters are woken, so that whoever goes on finds no load under way and
    // may begin a new one.
    book->chaptersTask.reset();
    done.resolve();
    co_return isLoaded;
}

// A local file may be called "http guide.txt".
bool isAddress(const QString& text) { return text.startsWith(u"http:") || text.startsWith(u"https:"); }

}

BookFamily BookOnRead::family(const BookFields& book)
{
    // The origin is asked first: a book with a site as origin is a source's book, whatever its own
    // address is. Only when the origin is no address does a web address make it a web book;
    // otherwise the origin counts as a file name.
    if (isAddress(book.origin))
        return BookFamily::source;
    return isAddress(book.bookUrl) ? BookFamily::web : familyOfFile(book.origin);
}

bool BookOnRead::isWeb(const BookFields& book) { return isNetwork(family(book)); }

bool BookOnRead::coverEmbedded(const BookFields& book)
{
    const BookFormat* format = BookFormat::of(family(book));
    return format && format->coverEmbedded;
}

QString BookOnRead::displayOrigin(const BookFields& book)
{
    if (!book.originName.isEmpty())
        return book.originName;
    const QString label = family(book) == BookFamily::web ? QStringLiteral("WEB") : labelOf(family(book));
    return label.isEmpty() ? Trans::tr(QStringLiteral("common_unknown")) : label;
}

QString BookOnRead::shelfKey(const BookFields& book)
{
    return (PrefsOther::shelfGrid() ? u"shelf-grid-"_qs : u"shelf-list-"_qs) + book.bookUrl;
}

Task<> BookOnRead::showPureTitles(BookPtr book)
{
    // Must come first, since `titleRules` reads what it works out. With neither rules nor a
    // conversion the titles stay as they are and nobody is told.
    co_await getEnabledRules(book);
    if (titleRules(*book).isEmpty() && (book->opencc.isEmpty() || book->opencc == u"none"))
        co_return;
    co_await pureChapterTitles(book);
    Event::bus().fire(TocEvent {book->bookUrl});
}

Task<QList<ChapterPtr>> BookOnRead::api_getChapters(BookPtr book)
{
    // Entered before the first wait, so that `endLoads` also reaches a call that is still waiting
    // for the library.
    const Load load(book->bookUrl);
    if (book->chapters.isEmpty()) {
        const QList<ChapterPtr> stored = co_await Dbm::chapter().gets(book->bookUrl);
        // A load may have brought the chapters meanwhile.
        if (book->chapters.isEmpty() && !stored.isEmpty()) {
            book->chapters = stored;
            // Neither of these is waited for. `findPlace` sets the index before its own first
            // wait, and only the write to the library comes after it.
            start(findPlace(book), QStringLiteral("find the place in stored chapters"));
            start(showPureTitles(book), QStringLiteral("converting the titles of a book"));
        }
    }
    // On its cover the index is -1.
    if (book->chapters.isEmpty() || book->durChapterIndex >= book->chapters.size()) {
        co_await loadChapters(book, load.token());
        co_return QList<ChapterPtr>(book->chapters);
    }
    if (book->totalChapterNum != book->chapters.size()) {
        book->totalChapterNum = book->chapters.size();
        co_await Dbm::book().updateChapterNum(book->bookUrl, book->totalChapterNum);
    }
    Event::bus().fire(TocEvent {book->bookUrl});
    co_return QList<ChapterPtr>(book->chapters);
}

bool BookOnRead::mayBeChecked(const BookFields& book)
{
    // An age of 119'999 ms is too young, 120'000 is enough. A time of 0 passes as well, which
    // `findMoved` uses.
    const qint64 age = QDateTime::currentMSecsSinceEpoch() - book.lastCheckTime;
    // A check in the future was made while the clock was wrong.
    return isNetwork(family(book)) && (age < 0 || age >= kCheckInterval);
}

Task<QList<ChapterPtr>> BookOnRead::api_upgradeChapters(BookPtr book, bool toast)
{
    if (mayBeChecked(*book)) {
        // Set before the load, so that a second call meanwhile finds the book just checked. A
        // failed load puts the old time back, and the next call may try again at once.
        const qint64 before = std::exchange(book->lastCheckTime, QDateTime::currentMSecsSinceEpoch());
        qInfo().noquote() << "--> real upgrade:" << book->name;
        const Load load(book->bookUrl);
        if (!co_await loadChapters(book, load.token()))
            book->lastCheckTime = before;
        co_return QList<ChapterPtr>(book->chapters);
    }
    if (toast)
        Screen::shared().toast(Trans::tr(QStringLiteral("shelf_updateLimit")));
    book->chaptersLoading = true;
    qInfo().noquote() << "--> fake upgrade:" << book->name;
    // `bounded(8)` gives 0 to 7, so the wait takes 2 to 9 seconds.
    co_await sleepFor(2s + std::chrono::seconds(QRandomGenerator::global()->bounded(8)));
    // A real load may have begun during the wait; then the flag belongs to it and is cleared at
    // its end.
    if (!book->chaptersTask)
        book->chaptersLoading = false;
    co_return QList<ChapterPtr>(book->chapters);
}

Task<> BookOnRead::findMoved(QString bookUrl, std::optional<CancelToken> cancel)
{
    if (const Load* load = loads().value(bookUrl)) {
        // The handle is copied because the `Load` is being destroyed when it resolves this.
        // Whoever waited here starts no load of their own.
        const Deferred<> ended = load->ended();
        co_await ended;
        co_return;
    }
    const Load load(bookUrl);
    const BookPtr book = co_await Dbm::book().get(bookUrl);
    if (!book || !isWeb(*book) || load.token().isCancelled())
        co_return;
    book->cancelToken = cancel.value_or(load.token());
    // Gets past the two-minute limit in `mayBeChecked`.
    book->lastCheckTime = 0;
    co_await api_upgradeChapters(book);
}

Task<> BookOnRead::takeEdition(BookPtr book, BookUse use)
{
    const QList<ChapterPtr> chapters = co_await Dbm::chapter().gets(book->bookUrl);
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    if (chapters.isEmpty() || !stored)
        co_return;
    // A voice goes on with the chapters that it has, wherever they lie now.
    if (use == BookUse::listen) {
        // The copy keeps its own list, titles and index; only addresses change. If the chapter at
        // 4 now lies at 6 in the library, the copy's chapter 4 takes the address of the library's
        // chapter 6.
        for (const auto& [place, heard] : formerPlaces(book->chapters, chapters).asKeyValueRange())
            book->chapters[heard]->url = chapters[place]->url;
        co_return;
    }
    // Worked out while the book still has its old chapters, as both lists are compared.
    const NewPlaces places = newPlaces(book->chapters, chapters);
    book->chapters = chapters;
    BookUtils::noteLatest(*book, *stored);
    if (use != BookUse::look)
        places.move(*book);
    FollowedBook::take(*book, *stored, use);
    Event::bus().fire(TocEvent {book->bookUrl});
    // The event before this shows the new list at once, with titles as stored. This one fires
    // another if rules or a conversion apply.
    co_await showPureTitles(book);
}

BookOnRead::Load::Load(QString bookUrl) : m_bookUrl(std::move(bookUrl)) { loads().insert(m_bookUrl, this); }

BookOnRead::Load::~Load()
{
    // Taken out before the end is told; otherwise the loop in `loadsEnded` could find this load
    // again.
    loads().remove(m_bookUrl, this);
    m_ended.resolve();
}

void BookOnRead::endLoads(const QStringList& bookUrls)
{
    for (const QString& url : bookUrls) {
        // Cancelling removes no entry: a load stays in the table until its object is destroyed.
        for (const Load* load : loads().values(url))
            load->token().cancel();
    }
}

Task<> BookOnRead::loadsEnded(QString bookUrl)
{
    endLoads({bookUrl});
    // Waits for one load after another until none is left. One that begins during these waits is
    // waited for too, but not cancelled.
    while (const Load* load = loads().value(bookUrl)) {
        const Deferred<> ended = load->ended();
        co_await ended;
    }
}

qint64 BookOnRead::placeOf(const Book& book, const QString& url)
{
    const auto chapter = std::ranges::find(book.chapters, url, &Chapter::url);
    return chapter == book.chapters.end() ? -1 : chapter - book.chapters.begin();
}

void BookOnRead::calibrate(Book& book)
{
    const auto isSame = [&](qint64 index) {
        // `value` gives null beyond the end of the list, so an index past it counts as a mismatch.
        return index >= 0 && book.chapters.value(index) && book.chapters[index]->title == book.durChapterTitle;
    };
    const auto place = BookProps::place(book);
    const qint64 known = place ? placeOf(book, place->chapterUrl) : -1;
    // Sites change their titles, too: the same page is the same chapter.
    const bool isSamePage = known == book.durChapterIndex && isWeb(book);
    if (book.durChapterIndex < 0 || book.durChapterTitle.isEmpty() || isSame(book.durChapterIndex) || isSamePage)
        return;
    // Each volume may have a chapter of that title: the known address tells which.
    qint64 index = isSame(known) ? known : book.chapters.size() - 1;
    while (index >= 0 && !isSame(index))
        --index;
    // When no title fits, the known address decides; without that either, the index stays as it
    // was.
    if (index >= 0 || known >= 0)
        book.durChapterIndex = index >= 0 ? index : known;
}

Task<> BookOnRead::findPlace(BookPtr book)
{
    const qint64 index = book->durChapterIndex;
    calibrate(*book);
    // The library is written to only if the place moved, and is given the old index along with the
    // book.
    if (book->durChapterIndex != index)
        co_await Dbm::book().moveProgress(book, index);
}

void BookOnRead::resetNetwork(Book& book)
{
    cancelNetwork(book);
    // Requests that hold the old token stay cancelled; those made from now on get the new one.
    book.cancelToken = CancelToken();
}

void BookOnRead::cancelNetwork(Book& book)
{
    if (book.cancelToken)
        book.cancelToken->cancel();
}

Subscription BookOnRead::onToc(std::function<void(const QString& bookUrl)> listener)
{
    return Event::bus().on<TocEvent>([listener = std::move(listener)](const TocEvent& event) { listener(event.bookUrl); });
}

}
