#include "books/toc_load.h"

#include "base/event_bus.h"
#include "base/executors.h"
#include "base/save_or_tell.h"
#include "books/book_on_read.h"
#include "books/book_on_source.h"
#include "books/book_services.h"
#include "books/book_utils.h"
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

// What the load needs of the book. Requests end with those of the book, and rules find what they have left there.
BookPtr copyFor(Book& book)
{
    const BookPtr copy = RecordScratch::copyOf<BookFields>(book);
    copy->chapters = book.chapters;
    copy->source = book.source;
    copy->cancelToken = book.cancelToken;
    return copy;
}

void number(const QList<ChapterPtr>& chapters)
{
    for (qsizetype i = 0; i < chapters.size(); ++i)
        chapters[i]->index = i;
}

// The book that others hold, and the copy that the load fills.
struct Draft {
    explicit Draft(const BookPtr& book)
        : book(book)
        , before(*book)
        , scratch(*book)
        , isFirst(book->chapters.isEmpty())
        , stored(book->chapters)
        , copy(copyFor(*book))
    {
    }

    const BookPtr book;
    const BookFields before;
    const RecordScratch scratch;
    // The library had no chapters of the book.
    const bool isFirst;
    // The chapters that the library has: they stay, whatever fails.
    QList<ChapterPtr> stored;
    const BookPtr copy;
    QList<ChapterPtr> found;

    void find(const QList<ChapterPtr>& chapters)
    {
        found = TocUpdate::inPlace(chapters);
        qInfo().noquote() << "更新章节[部分]:" << summary();
        // Who has chapters to read can wait until all are there.
        if (isFirst) {
            const QList<ChapterPtr> begun = TocUpdate::begun(found);
            if (isPlaceIn(begun))
                take(begun, true);
        }
    }

    // Whatever a load has found comes into the book here, and nowhere else.
    void take(const QList<ChapterPtr>& chapters, bool withDetails)
    {
        if (withDetails)
            takeDetails();
        number(chapters);
        const QList<ChapterPtr> former = std::exchange(book->chapters, chapters);
        if (former == chapters)
            return;
        if (!chapters.isEmpty())
            keepPlace(former);
        // At once: whoever turns the book's pages counts by its chapters.
        Event::bus().fire(TocEvent {book->bookUrl});
    }

    // That of a search may have some words more, or less, than the book's page.
    bool hasOtherName() const
    {
        const QStringList names = BookNames::all(before);
        const auto isFound
            = [found = BookNames::ofSite(*copy)](const QString& name) { return found.contains(name) || name.contains(found); };
        return BookOnRead::family(before) == BookFamily::source && !names.isEmpty() && std::ranges::none_of(names, isFound);
    }

    // Old and new length, new chapters.
    QString summary() const
    {
        QSet<QString> urls;
        for (const ChapterPtr& chapter : stored)
            urls += chapter->url;
        const auto isNew = [&](const ChapterPtr& chapter) { return !urls.contains(chapter->url); };
        return u"%1 -> %2, %3, %4"_qs.arg(stored.size())
            .arg(found.size())
            .arg(std::ranges::count_if(found, isNew))
            .arg(before.bookUrl);
    }

private:
    // A place from elsewhere may lie on one of the next pages of the list.
    bool isPlaceIn(const QList<ChapterPtr>& chapters) const
    {
        const ChapterPtr current = book->durChapterIndex < 0 ? nullptr : chapters.value(book->durChapterIndex);
        return !chapters.isEmpty()
            && (!book->chapters.isEmpty() || book->durChapterTitle.isEmpty()
                || (current && current->title == book->durChapterTitle));
    }

    void takeDetails()
    {
        // Without chapters to compare it with, the page may be about maintenance: the name is all that finds the book elsewhere.
        // Nobody knows how the site has called it when it was renamed before that was kept.
        if (isFirst && !BookNames::ofSite(before).isEmpty() && hasOtherName()) {
            copy->name = before.name;
            copy->readConfig = before.readConfig;
        }
        // The user may have given the book another name meanwhile.
        if (const QString name = BookNames::ofSite(*copy); name != BookNames::ofSite(before))
            BookNames::takeFromSite(*book, name);
        LoadedPart::copyChanges(before, *copy, *book);
        scratch.writeChanges(*copy, *book);
    }

    // Who has begun a chapter stays with it, whatever stands before it now.
    void keepPlace(const QList<ChapterPtr>& former)
    {
        const qint64 index = book->durChapterIndex;
        if (!newPlaces(former, book->chapters).move(*book)) {
            start(BookOnRead::findPlace(book), QStringLiteral("find the place in new chapters"));
        } else if (isFirst && book->durChapterIndex != index) {
            start(Dbm::book().moveProgress(book, index), QStringLiteral("store the place of a chapter"));
        }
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
}

// False when some of them failed.
Task<bool> loadPages(DraftPtr draft, CancelToken load, OnChapters onChapters)
{
    std::exception_ptr failure;
    try {
        co_await loadFromFamily(draft->copy, [=](const QList<ChapterPtr>& chapters) {
            load.throwIfCancelled();
            draft->find(chapters);
            if (onChapters)
                onChapters(draft->found);
        });
    } catch (...) {
        failure = std::current_exception();
    }
    load.throwIfCancelled();
    if (draft->copy->cancelToken)
        draft->copy->cancelToken->throwIfCancelled();
    // Many sites link from their last page to one that doesn't exist.
    if (failure && !TocUpdate(*draft->book, draft->stored, draft->found).holdsEnd())
        std::rethrow_exception(failure);
    co_return !failure;
}

Task<> storeDetails(DraftPtr draft)
{
    draft->copy->chapters = draft->stored;
    co_await BookUtils::updateBookInfo(draft->copy, draft->before);
    draft->take(draft->stored, true);
}

Task<> storeBetter(DraftPtr draft, QHash<QString, QString> formerUrls, bool calib, CancelToken load)
{
    const BookPtr book = draft->book;
    // Deleted meanwhile, the book would leave chapters behind.
    load.throwIfCancelled();
    number(draft->found);
    draft->copy->chapters = draft->found;
    co_await BookUtils::updateDbChapters(draft->copy, formerUrls);
    draft->stored = draft->copy->chapters;
    draft->take(draft->stored, false);
    co_await storeDetails(draft);
    if (calib)
        co_await BookOnRead::findPlace(book);
}

Task<> storeDraft(DraftPtr draft, bool calib, CancelToken load)
{
    const QString bookUrl = draft->book->bookUrl;
    // Another copy of the book may have found and stored others meanwhile.
    static SerialExecutor lists;
    const auto turn = co_await lists.turn();
    const QList<ChapterPtr> stored = co_await Dbm::chapter().gets(bookUrl);
    if (!isSameList(stored, draft->stored))
        draft->stored = stored;
    const TocUpdate toc(*draft->book, stored, draft->found);
    // A page with another name and other chapters is that of a hotel's network, or tells that the site has moved.
    if (!toc.isOfBook() || (toc.isAnother() && draft->hasOtherName()))
        throw Error(QStringLiteral("not the chapters of this book"));
    if (!toc.isBetter()) {
        co_await storeDetails(draft);
        co_return;
    }
    const auto formerUrls = toc.formerUrls();
    if (!formerUrls.isEmpty())
        co_await Dbm::content().follow(draft->found, formerUrls);
    // Somebody has all of the book, whatever is added to it now.
    const auto isCached = [](const ChapterPtr& chapter) { return chapter->isGain > 0 || chapter->isVolume > 0; };
    if (!stored.isEmpty() && std::ranges::all_of(stored, isCached))
        co_await Dbm::content().keep(bookUrl);
    try {
        co_await saveOrTell(QStringLiteral("book_saveToc"), storeBetter(draft, formerUrls, calib, load));
    } catch (const CancelledError&) {
        throw;
    } catch (...) {
        // On a full disk a new book can be read all the same.
        if (!draft->isFirst)
            throw;
    }
}

}

Task<bool> TocLoad::run(BookPtr book, CancelToken load, OnChapters onChapters)
{
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    const BookFamily family = BookOnRead::family(*book);
    if (family == BookFamily::unsupported)
        co_return true;
    // On another device the list may have been longer.
    const bool calib = book->durChapterIndex >= book->chapters.size();

    // The first text that is shown needs them, and soon the library is busy storing the book.
    start(BookOnRead::getEnabledRules(book), QStringLiteral("find the rules of a book"));
    // The texts come from the same one: its scripts remember what they have done.
    if (family == BookFamily::source)
        co_await BookProps::getBookSource(book);
    const auto draft = std::make_shared<Draft>(book);
    bool isWhole = false;
    try {
        isWhole = co_await loadPages(draft, load, onChapters);
        qInfo().noquote() << "更新章节[全部]:" << draft->summary();
        if (draft->isFirst)
            draft->take(draft->found, true);
        co_await storeDraft(draft, calib, load);
    } catch (...) {
        draft->take(draft->stored, draft->isFirst);
        throw;
    }
    co_await BookOnRead::pureChapterTitles(book);
    co_return isWhole;
}

}
