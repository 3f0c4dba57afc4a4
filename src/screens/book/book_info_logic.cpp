/*
 * Drives the page with a book's details: its type, shelf state, group, chapters and ways to read
 * or hear it. onInit() takes the book from the route and sets up the chapter list; onReady()
 * starts load() and subscribes to events, those about editions and chapters being filtered by the
 * book's url. A change of source ends in show(), which puts another book in place and loads again.
 * Since m_book can change during a wait, load() and tell() hold on to the book with which they
 * began.
 */
#include "screens/book/book_info_logic.h"

#include "base/events.h"
#include "base/user_action.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/stored_book_props.h"
#include "speech/tts_service.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/undo.h"
#include "ui/books/book_panel.h"
#include "ui/navigation/app_routes_observer.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"

namespace reader {

namespace {

const auto speechRoute = QStringLiteral("/speech");

Task<> changeType(BookPtr book, qint64 type)
{
    // Must be made before the assignment below, as it remembers the old type. The page shows the
    // new type at once, and a failed update puts the old one back.
    const store::Undo<&BookFields::type> undo(QList {book});
    book->type = type;
    co_await undo.ifFails(Dbm::book().update(book->bookUrl, {store::set<&BookFields::type>(type)}));
    // The book belongs to another screen now.
    AppRoutesObserver::removeRoute(QStringLiteral("/read3rd"));
}

Task<> toggleShelf(BookPtr shown)
{
    // Decided before the first wait, from the state that the user saw on clicking.
    const bool add = !shown->shelf;
    co_await BookUtils::shift(co_await BookUtils::ownBook(shown), add);
}

// A reader goes on with what the user picks, also when the page is gone by then.
Task<BookPtr> changeEdition(BookPtr book)
{
    const QString oldUrl = book->bookUrl;
    const BookPtr next = co_await BookOnRead::changeSource(book);
    // The chapters of a file come by themselves.
    if (next == book)
        co_return BookPtr();
    if (next)
        GetNavigationExt::updateReader(oldUrl, next);
    co_return next;
}

}

void BookInfoLogic::onInit()
{
    if (const auto given = argument<BookPtr>().value_or(nullptr))
        m_book.follow(FollowedBook::copyOf(*given));
    setTag(m_book->bookUrl);
    m_hasExtra = parameter("hasExtra") == u"true"_qs;
    m_toc.onSelect = [this](const ChapterPtr& chapter) {
        // Closes the sheet with the chapters.
        Navigator::shared().closeUntil([this](const Route& open) { return &open == route(); });
        GetNavigationExt::gotoRead(m_book, BookOnRead::placeOf(*m_book, chapter->url));
    };
    m_toc.setBook(m_book);
}

void BookInfoLogic::onReady()
{
    start(load(), QStringLiteral("loading a book's details"));
    connect(&m_book, &FollowedBook::changed, &m_changes, &Reload::soon);
    follow<GroupEvent>([this](const GroupEvent&) { m_changes.soon(); });
    follow<EditionEvent>([this](const EditionEvent& event) {
        if (event.bookUrl == m_book->bookUrl)
            event.giveTo(m_book);
    });
    keep(BookOnRead::onToc([this](const QString& bookUrl) {
        if (bookUrl != m_book->bookUrl)
            return;
        // Has to be asked before rebuild() fills the list. The list jumps to the current chapter
        // only the first time; later additions leave the user's position alone.
        const bool isFirst = m_toc.chapters().isEmpty();
        m_toc.rebuild();
        if (isFirst)
            m_toc.goToCurrent();
        emit changed();
    }));
}

void BookInfoLogic::setType(int type)
{
    if (type != m_book->type)
        startForUser(changeType(m_book, type), u"search_chooseType"_qs);
}

bool BookInfoLogic::hasSpeech() const { return routes::exists(speechRoute) && TtsService::canRead(*m_book); }

Actions BookInfoLogic::actions() const { return BookPanel::actions(m_book, m_book->shelf || m_hasExtra); }

void BookInfoLogic::moveToGroup() const { startForUser(BookUtils::moveBookToGroup(m_book), u"shelf_moveTo"_qs); }

void BookInfoLogic::changeSource() { startForUser(takeOtherSource(), u"book_changeSource"_qs); }

void BookInfoLogic::read() const { GetNavigationExt::gotoRead(m_book); }

void BookInfoLogic::speak() const { Navigator::shared().open(speechRoute, book()); }

void BookInfoLogic::toggleShelf()
{
    // The qualified name is needed because the member of the same name hides the free function.
    // The title fits the state before the switch: a book on the shelf is being taken out.
    startForUser(::reader::toggleShelf(m_book), m_book->shelf ? u"shelf_shiftOut"_qs : u"shelf_shiftIn"_qs);
}

void BookInfoLogic::searchAuthor() const
{
    if (!m_book->author.isEmpty())
        Navigator::shared().open(QStringLiteral("/result"), {}, {{"keyword", m_book->author}});
}

void BookInfoLogic::show(const BookPtr& book)
{
    // The new book is set first, since load() at the end works on m_book; tag and chapters have to
    // belong to it before the page reads again.
    m_book.follow(book);
    setTag(book->bookUrl);
    m_toc.setBook(book);
    emit changed();
    start(load(), QStringLiteral("loading a book's details"));
}

PageTask<> BookInfoLogic::load()
{
    // A hit of a search knows nothing of its reader.
    co_await m_book.renew();
    // Comes after renew(), so that the page shows the renewed book without waiting for the source
    // and the chapters below.
    m_changes.now();
    co_await BookProps::openBookSource(m_book);
    const BookPtr book = m_book;
    const QList<ChapterPtr> chapters = co_await BookOnRead::api_getChapters(book);
    // Goes on only for a web book with chapters whose lastCheckTime isn't positive. Such a book
    // with 12 chapters takes the title of the twelfth before it is upgraded.
    if (chapters.isEmpty() || book->lastCheckTime > 0 || !BookOnRead::isWeb(*book))
        co_return;
    // The library keeps the chapters of a hit that was looked at before, but not what its page tells. Searches have other words
    // for the newest chapter, which would pass for news.
    book->latestChapterTitle = chapters.last()->title;
    co_await BookOnRead::api_upgradeChapters(book);
}

PageTask<> BookInfoLogic::tell()
{
    const BookPtr book = m_book;
    m_toc.followBook();
    // Only a book on the shelf with a positive group id is looked up; otherwise the null pointer
    // leads to an empty name, which also clears that of a group the book has left.
    const BookGroupPtr group = book->shelf && book->group > 0 ? co_await BookProps::bookGroup(book) : nullptr;
    m_group = group ? group->groupName : QString();
    emit changed();
}

PageTask<> BookInfoLogic::takeOtherSource()
{
    // Null stands both for no new edition and for the same book, and leaves the page as it is.
    if (const BookPtr next = co_await changeEdition(m_book))
        show(next);
}

}
