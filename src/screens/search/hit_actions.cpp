#include "screens/search/hit_actions.h"

#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "settings/ask_to_delete.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

Task<> visit(QPointer<Searcher> searcher, BookPtr hit, bool inReader)
{
    searcher->pause();
    const QVariant book = QVariant::fromValue(hit);
    if (inReader)
        co_await Screen::shared().gotoRead(book);
    else
        co_await Screen::shared().open(QStringLiteral("/book"), book);
    if (searcher)
        searcher->resume(false);
}

Task<> addToShelf(BookPtr hit)
{
    const BookPtr book = co_await BookUtils::ownBook(hit);
    if (!book->shelf)
        co_await BookUtils::shift(book, true);
    Screen::shared().toast(Trans::joined({Trans::tr("book_addToShelf"), Trans::tr("common_success")}), ToastKind::success);
    // A hit knows neither all details nor its chapters. On the shelf it is without them too.
    start(BookOnRead::api_upgradeChapters(book), QStringLiteral("loading a new book's chapters"));
}

// The source's hits go when the change is written.
Task<> dropSource(QPointer<Searcher> searcher, BookPtr hit, Task<qint64> write, const char* done)
{
    co_await write;
    Screen::shared().toast('<' + hit->originName + '>' + Trans::tr(QString::fromLatin1(done)));
    if (searcher)
        searcher->dropSource(hit->origin);
}

// A book that several sources have doesn't say which one goes.
Task<> deleteSource(QPointer<Searcher> searcher, BookPtr hit)
{
    if (co_await askToDelete(hit->originName))
        co_await dropSource(searcher, hit, Dbm::bookSource().remove(hit->origin), "common_deleted");
}

}

void HitActions::open(const QVariant& hit) const
{
    if (m_searcher)
        start(visit(m_searcher, hit.value<BookPtr>(), false), QStringLiteral("opening a hit"));
}

Actions HitActions::of(const QVariant& hit) const
{
    const auto book = hit.value<BookPtr>();
    if (!m_searcher || !book)
        return {};
    return {
        // Sources that nobody has tested yet show the book's details first.
        {"book_readNow", "auto_stories", [=, this] { return visit(m_searcher, book, book->sourceWeight != 0); }},
        {"book_details", "info", [this, hit] { open(hit); }},
        {"book_addToShelf", "playlist_add", [book] { return addToShelf(book); }},
        {"search_disableSource", "block",
            [=, this] { return dropSource(m_searcher, book, Dbm::bookSource().toggle(book->origin, false), "common_disabled"); }},
        {"search_deleteSource", "delete", [=, this] { return deleteSource(m_searcher, book); }},
    };
}

}
