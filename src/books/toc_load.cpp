#include "books/toc_load.h"

#include "base/event_bus.h"
#include "base/save_or_tell.h"
#include "base/string_ext.h"
#include "books/book_format.h"
#include "books/book_on_read.h"
#include "books/book_on_source.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "books/listener_place.h"
#include "books/recut_places.h"
#include "books/same_chapter.h"
#include "books/stored_book_props.h"
#include "books/toc_update.h"
#include "model/book_names.h"
#include "model/book_parts.h"
#include "rules/record_scratch.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

bool isAnotherName(const QString& name, const QString& other)
{
    return !name.isEmpty() && !name.contains(other) && !other.contains(name) && StringExt::matchScore(name, other) < 0.2;
}

// The site may write it otherwise than when somebody was there.
bool isSameTitle(const QString& title, const QString& other)
{
    const QString plain = plainTitle(title);
    return title == other || (!plain.isEmpty() && plain == plainTitle(other));
}

// What the load needs of the book. Requests end with those of the book, and rules find what they have left there.
BookPtr copyFor(Book& book)
{
    const BookPtr copy = RecordScratch::copyOf<BookFields>(book);
    copy->chapters = book.chapters;
    copy->source = book.source;
    copy->cancelToken = book.cancelToken;
    copy->file = std::exchange(book.file, nullptr);
    return copy;
}

// The book that others hold, and the copy that the load fills.
struct Draft {
    explicit Draft(const BookPtr& book)
        : book(book)
        , before(*book)
        , scratch(*book)
        , stored(book->chapters)
        , copy(copyFor(*book))
        , toc(copy)
    {
    }

    const BookPtr book;
    const BookFields before;
    const RecordScratch scratch;
    // The chapters that the library has: those stay, whatever fails.
    QList<ChapterPtr> stored;
    const BookPtr copy;
    TocUpdate toc;

    void show()
    {
        qInfo().noquote() << "更新章节[部分]:" << toc.summary();
        // What can be read already stays, whatever the next page makes of it.
        if (toc.isBetter())
            take(toc.found(), toc.isFirst());
        Event::bus().fire(TocEvent {book->bookUrl});
    }

    // Whatever a load has found comes into the book here, and nowhere else.
    void take(const QList<ChapterPtr>& chapters, bool withDetails)
    {
        if (withDetails)
            takeDetails();
        const ChapterPtr current = book->durChapterIndex < 0 ? nullptr : book->chapters.value(book->durChapterIndex);
        book->chapters = chapters;
        if (copy->txtContent)
            book->txtContent = copy->txtContent;
        keepPlace(current);
    }

private:
    void takeDetails()
    {
        // Without chapters to compare it with, the page may be about maintenance: the name is all that finds the book elsewhere.
        const bool mayBeOther = toc.isFirst() && BookOnRead::family(before) == BookFamily::source;
        if (mayBeOther && isAnotherName(BookNames::ofSite(before), BookNames::ofSite(*copy))) {
            copy->name = before.name;
            copy->readConfig = before.readConfig;
        }
        // The user may have given it another one meanwhile.
        if (const QString name = BookNames::ofSite(*copy); name != BookNames::ofSite(before))
            BookNames::takeFromSite(*book, name);
        LoadedPart::copyChanges(before, *copy, *book);
        scratch.writeChanges(*copy, *book);
    }

    // Who has begun a chapter stays with it, whatever stands before it now.
    void keepPlace(const ChapterPtr& current)
    {
        const qint64 index = book->durChapterIndex;
        // The title may recur in each volume: a place further on is looked for when all chapters are there. Those of a file are
        // there at once; a place within them keeps its number until they are stored.
        const bool isInside = index < book->chapters.size();
        if (!current && isInside == toc.isOnline())
            start(BookOnRead::findPlace(book), QStringLiteral("find the place in new chapters"));
        if (!current || !isSameTitle(current->title, book->durChapterTitle))
            return;
        const qint64 place = toc.placeIn(*book, current->url);
        if (place == index || place < 0)
            return;
        book->durChapterIndex = place;
        start(Dbm::book().moveProgress(book->bookUrl, index, place), QStringLiteral("store the place of a chapter"));
    }
};
using DraftPtr = std::shared_ptr<Draft>;

Task<> loadFromFamily(BookPtr book, OnChapters onChapters)
{
    const BookFamily family = BookOnRead::family(*book);
    if (family == BookFamily::source)
        co_await BookOnSource::loadFromSource(book, onChapters);
    else if (family == BookFamily::web)
        co_await BookServices::loadFromWeb(book, onChapters);
    else if (const BookFormat* format = BookFormat::of(family))
        co_await format->loadChapters(book, onChapters);
}

Task<> storeDetails(DraftPtr draft)
{
    draft->copy->chapters = draft->stored;
    co_await BookUtils::updateBookInfo(draft->copy, draft->before);
    draft->take(draft->stored, true);
}

Task<> storeBetter(DraftPtr draft, bool calib, CancelToken load)
{
    const BookPtr book = draft->book;
    // Newer versions of the program may cut the same text otherwise.
    const auto places = calib ? co_await RecutPlaces::ofSetAside(book, draft->before.durChapterIndex) : std::nullopt;
    const auto listener = places ? std::nullopt : co_await ListenerPlace::of(book->bookUrl);
    // Deleted meanwhile, the book would leave chapters behind.
    load.throwIfCancelled();
    if (places) {
        places->setChapter(*book);
        co_await Dbm::book().changeTocRule(book, book->tocUrl, co_await places->bookmarksIn(book));
    }
    draft->copy->chapters = draft->toc.found();
    QHash<QString, QString> formerUrls;
    for (const ChapterPtr& chapter : draft->toc.found())
        formerUrls[chapter->url] = draft->toc.moved().value(chapter->url, chapter->url);
    co_await BookUtils::updateDbChapters(draft->copy, formerUrls);
    draft->stored = draft->copy->chapters;
    draft->take(draft->stored, false);
    co_await storeDetails(draft);
    if (places)
        co_await places->moveTo(book);
    if (listener)
        co_await listener->moveTo(book);
    if (calib)
        co_await BookOnRead::findPlace(book);
    co_await BookOnRead::pureChapterTitles(book);
}

Task<> storeDraft(DraftPtr draft, bool calib, CancelToken load)
{
    const QString bookUrl = draft->book->bookUrl;
    TocUpdate& toc = draft->toc;
    if (!toc.isBetter()) {
        co_await storeDetails(draft);
        // A site may have given half of its list.
        if (calib && !toc.isOnline())
            co_await BookOnRead::findPlace(draft->book);
        co_return;
    }
    // The user may have read on meanwhile.
    toc.mark();
    co_await Dbm::content().move(bookUrl, toc.moved());
    if (toc.wasCached())
        co_await Dbm::content().keep(bookUrl);
    try {
        co_await saveOrTell(QStringLiteral("book_saveToc"), storeBetter(draft, calib, load));
    } catch (const CancelledError&) {
        throw;
    } catch (...) {
        // On a full disk a new book can be read all the same.
        if (!toc.isFirst())
            throw;
    }
}

}

Task<> TocLoad::run(BookPtr book, bool calib, CancelToken load)
{
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    const BookFamily family = BookOnRead::family(*book);
    if (family == BookFamily::unsupported)
        co_return;
    // The program may have ended while another edition came in: the place is still that of the old one.
    calib |= book->durChapterIndex >= book->chapters.size();

    // The first text that is shown needs them, and soon the library is busy storing the book.
    start(BookOnRead::getEnabledRules(book), QStringLiteral("find the rules of a book"));
    // The texts come from the same one: its scripts remember what they have done.
    if (family == BookFamily::source)
        co_await BookProps::getBookSource(book);
    const auto draft = std::make_shared<Draft>(book);
    try {
        co_await loadFromFamily(draft->copy, [=](const QList<ChapterPtr>& chapters) {
            load.throwIfCancelled();
            draft->toc.find(chapters, !draft->toc.isOnline());
            draft->show();
        });
        load.throwIfCancelled();
        if (draft->toc.complete())
            draft->show();
        if (book->cancelToken)
            book->cancelToken->throwIfCancelled();
        qInfo().noquote() << "更新章节[全部]:" << draft->toc.summary();
        draft->toc.check();
        co_await storeDraft(draft, calib, load);
    } catch (...) {
        draft->take(draft->stored, draft->toc.isFirst());
        throw;
    }
}

void TocLoad::takeStored(const BookPtr& book, const QList<ChapterPtr>& stored)
{
    Draft draft(book);
    draft.toc.find(stored, true);
    draft.show();
}

}
