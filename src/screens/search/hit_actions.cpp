#include "screens/search/hit_actions.h"

#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "settings/trans.h"

namespace reader {

namespace {

Task<> addToShelf(BookPtr hit)
{
    const BookPtr book = co_await BookUtils::ownBook(hit);
    if (!book->shelf)
        co_await BookUtils::shift(book, true);
    Screen::shared().toast(Trans::joined({Trans::tr("book_addToShelf"), Trans::tr("common_success")}), ToastKind::success);
    // A hit knows neither all details nor its chapters. On the shelf it is without them too.
    start(BookOnRead::api_getChapters(book), QStringLiteral("loading a new book's chapters"));
}

Task<> askAndDelete(QPointer<Searcher> searcher, BookPtr hit)
{
    const QString source = hit->originName + u'\n' + hit->origin;
    if (co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), source) && searcher)
        co_await searcher->deleteSource(hit);
}

}

void HitActions::open(const QVariant& hit) const
{
    if (m_searcher)
        start(m_searcher->toInfo(hit.value<BookPtr>()), QStringLiteral("opening a hit"));
}

Actions HitActions::of(const QVariant& hit)
{
    const auto book = hit.value<BookPtr>();
    if (!m_searcher || !book)
        return {};
    return {
        {"book_readNow", "auto_stories", [this, book] { return m_searcher->toRead(book); }},
        {"book_details", "info", [this, hit] { open(hit); }},
        {"book_addToShelf", "playlist_add", [book] { return addToShelf(book); }},
        {"search_disableSource", "block", [this, book] { return m_searcher->disableSource(book); }},
        {"search_deleteSource", "delete", [this, book] { return askAndDelete(m_searcher, book); }},
    };
}

}
