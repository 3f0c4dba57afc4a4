#include "books/followed_book.h"

#include "base/events.h"
#include "books/book_on_read.h"
#include "books/same_chapter.h"
#include "model/book_names.h"
#include "model/book_parts.h"
#include "model/book_props.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

const auto operation = QStringLiteral("following a book");

void copyPlace(const BookFields& from, BookFields& to)
{
    PlaceInBook::copy(from, to);
    Json config = BookProps::config(to);
    const Json own = BookProps::config(from);
    const Json& place = at(own, "place");
    if (place == at(config, "place"))
        return;
    if (place.is_null())
        config.erase("place");
    else
        config["place"] = place;
    to.readConfig = config.empty() ? QString() : toText(config);
}

Task<> takeChapters(BookPtr book, BookUse use)
{
    // This copy may have found the chapters itself.
    if (const auto load = book->chaptersTask)
        co_await *load;
    if (!book->chapters.isEmpty() && !isSameList(co_await Dbm::chapter().gets(book->bookUrl), book->chapters))
        co_await BookOnRead::takeEdition(book, use);
}

}

FollowedBook::FollowedBook(BookUse use)
    : m_use(use)
    , m_shelf(Event::bus().on<ShelfEvent>([this](const ShelfEvent& event) {
        if (m_book && (event.bookUrls.isEmpty() || event.bookUrls.contains(m_book->bookUrl)))
            start(renew(), operation);
    }))
    , m_chapters(Event::bus().on<ChaptersEvent>([this](const ChaptersEvent& event) {
        if (m_book && event.bookUrl == m_book->bookUrl && BookOnRead::isWeb(*m_book))
            start(takeChapters(m_book, m_use), operation);
    }))
{
}

BookPtr FollowedBook::copyOf(const Book& book)
{
    const BookPtr copy = book.copyWith();
    copy->sourceWeight = book.sourceWeight;
    copy->triedUrls = book.triedUrls;
    return copy;
}

void FollowedBook::follow(BookPtr book)
{
    // First, while the old book is sure to live.
    m_loads = {};
    m_book = std::move(book);
    m_isStored = false;
    if (!m_book)
        return;
    m_told = *m_book;
    // What was left to a load is taken over when that ends.
    m_loads = m_book->chaptersLoading.addNotifier([this] { start(renew(), operation); });
    start(renew(), operation);
}

void FollowedBook::take(Book& book, const BookFields& stored, BookUse use)
{
    BookFields fields = stored;
    const bool turnsPages = use != BookUse::look;
    // The library may not have the newest place yet. Without a time the book was taken out of the history.
    if (turnsPages || (stored.durChapterTime > 0 && book.durChapterTime > stored.durChapterTime))
        copyPlace(book, fields);
    // Who turns the pages has seen the news that came with these chapters, and no later ones: the red dot hangs on it.
    if (turnsPages)
        fields.latestChapterTitle = book.latestChapterTitle;
    if (use == BookUse::listen)
        fields.type = book.type;
    if (book.chaptersTask) {
        LoadedPart::copy(book, fields);
        BookNames::takeFromSite(fields, BookNames::ofSite(book));
    }
    if (!book.chapters.isEmpty())
        fields.totalChapterNum = book.totalChapterNum;

    if (fields.name != book.name)
        book.pureName.reset();
    // The book's rules are others now. Where the user has opened the book they may ask, as the former ones could.
    if (!book.bookSource.isEmpty() && fields.bookSource != book.bookSource) {
        const BookSourcePtr former = std::exchange(book.source, BookSource::fromString(fields.bookSource));
        if (book.source)
            book.source->isOpen = former && former->isOpen;
    }
    static_cast<BookFields&>(book) = std::move(fields);
}

PageTask<> FollowedBook::renew()
{
    BookPtr book, stored;
    BookFields before;
    do {
        book = m_book;
        if (!book || book->bookUrl.isEmpty())
            co_return;
        before = *book;
        stored = co_await Dbm::book().get(book->bookUrl);
        // What has changed here meanwhile may not have been stored when the row was read.
    } while (book != m_book || before != *book);

    if (stored)
        take(*book, *stored, m_use);
    else
        book->shelf = false;
    const bool isRemoved = std::exchange(m_isStored, bool(stored)) && !stored;
    tell(before);
    if (isRemoved)
        emit removed();
}

void FollowedBook::tell(const BookFields& before)
{
    BookFields told = std::exchange(m_told, *m_book);
    if (m_use != BookUse::look)
        copyPlace(*m_book, told);
    if (told != *m_book)
        emit changed(before);
}

}
