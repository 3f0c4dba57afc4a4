/*
 * Loads a category page by page and adds the books not seen before. The books and the next page
 * number are kept in the DiscoveryChild, so a new ChildBooksLogic for the same child goes on from
 * there.
 */
#include "screens/discovery/child_books_logic.h"

#include "rules/source_hosts.h"
#include "rules/source_http.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

// Sites that have no more pages send an old one again.
QList<BookPtr> newBooks(const QList<BookPtr>& known, const QList<BookPtr>& books)
{
    QSet<QString> urls;
    for (const BookPtr& book : known)
        urls.insert(book->bookUrl);
    QList<BookPtr> fresh;
    for (const BookPtr& book : books) {
        if (!book->bookUrl.isEmpty() && !urls.contains(book->bookUrl)) {
            // Added at once, so that a book listed twice on the same page comes in once too.
            urls.insert(book->bookUrl);
            fresh.append(book);
        }
    }
    return fresh;
}

}

// After page 1 has loaded, the child holds 2, and a new view starts there; a stored 0 is raised to
// 1.
ChildBooksLogic::ChildBooksLogic(BookSourcePtr source, DiscoveryChildPtr child)
    : m_source(std::move(source))
    , m_child(std::move(child))
    , m_pages(this, &ChildBooksLogic::load, QStringLiteral("loading a category"), int(std::max<qint64>(m_child->page, 1)))
{
    m_books.setHits(m_child->books);
}

void ChildBooksLogic::open()
{
    if (m_child->books.isEmpty())
        m_pages.refresh();
}

void ChildBooksLogic::press(int row) const
{
    if (const BookPtr book = m_books.books().value(row))
        Navigator::shared().open(QStringLiteral("/book"), QVariant::fromValue(book));
}

PageTask<bool> ChildBooksLogic::load(int page)
{
    if (m_child->url.isEmpty())
        co_return false;
    if (page == 1)
        SourceHosts::open(*m_source);
    const auto books = co_await SourceHttp::discoveryBooks(m_source, m_child, page);
    // Thrown before anything is stored, so the books and the page number stay as they were.
    if (m_child->failure)
        throw Error(*m_child->failure);
    // Page 1 starts the list over, later pages add to it.
    const auto known = page > 1 ? m_child->books : QList<BookPtr>();
    const auto fresh = newBooks(known, books);
    m_child->books = known + fresh;
    m_child->page = page + 1;
    m_books.setHits(m_child->books);
    // False when the page brought nothing new, be it empty or a repeat.
    co_return !fresh.isEmpty();
}

}
