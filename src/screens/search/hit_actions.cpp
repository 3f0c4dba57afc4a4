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
    Screen::shared().toast(Trans::tr("book_addToShelf") + Trans::tr("common_success"), ToastKind::success);
    // A hit knows neither all details nor its chapters.
    co_await BookOnRead::api_getChapters(book);
}

}

QVariantList HitActions::actions()
{
    const auto action = [](const char* key, const char* symbol) { return QVariantMap {{"key", key}, {"symbol", symbol}}; };
    return {action("book_readNow", "auto_stories"), action("book_details", "info"), action("book_addToShelf", "playlist_add"),
        action("search_disableSource", "block"), action("search_deleteSource", "delete")};
}

void HitActions::open(const QVariant& hit) const
{
    if (m_searcher)
        start(m_searcher->toInfo(hit.value<BookPtr>()), QStringLiteral("opening a hit"));
}

void HitActions::run(const QString& key, const QVariant& hit)
{
    const auto book = hit.value<BookPtr>();
    if (!m_searcher || !book)
        return;
    if (key == u"book_details") {
        open(hit);
    } else if (key == u"book_readNow") {
        start(m_searcher->toRead(book), key);
    } else if (key == u"book_addToShelf") {
        start(addToShelf(book), key);
    } else if (key == u"search_disableSource") {
        m_searcher->disableSource(book);
        emit sourceDropped(book->origin);
    } else if (key == u"search_deleteSource") {
        start(deleteSource(book), key);
    }
}

PageTask<> HitActions::deleteSource(BookPtr hit)
{
    const QString source = hit->originName + u'\n' + hit->origin;
    if (!co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), source) || !m_searcher)
        co_return;
    m_searcher->deleteSource(hit);
    emit sourceDropped(hit->origin);
}

}
