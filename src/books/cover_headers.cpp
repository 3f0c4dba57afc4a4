/*
 * Chooses the book source and the page address from which the headers for a cover request are
 * built.
 */
#include "books/cover_headers.h"

#include "base/network_utils.h"
#include "net/hosts.h"
#include "rules/media_headers.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

namespace reader {

namespace {

Task<BookSourcePtr> sourceOf(BookPtr book)
{
    if (book->source)
        co_return BookSourcePtr(book->source);
    // The book's own copy may be years old.
    const BookSourcePtr source = co_await Dbm::bookSource().get(book->origin);
    // The book's copy serves only when the database has no source for this origin.
    co_return source ? source : BookSource::fromString(book->bookSource);
}

}

Task<TextMap> coverHeaders(BookPtr book, QString url)
{
    const BookSourcePtr source = co_await sourceOf(book);
    const bool isOwn = url == book->coverUrl || (source && SourceHosts(source.get()).getsLogin(hosts::hostOf(url)));
    // For a foreign cover the page is the root of its own site, and no source goes along.
    const QString page = isOwn ? NetworkUtils::getAbsoluteURL(book->origin, book->bookUrl, false)
                               : NetworkUtils::getBaseUrl(url).value_or(QString()) + '/';
    const MediaHeaders headers = co_await MediaHeaders::of(isOwn ? source : nullptr, page);
    co_return headers.headersFor(url);
}

}
