#include "screens/discovery/child_books_logic.h"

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
            urls.insert(book->bookUrl);
            fresh.append(book);
        }
    }
    return fresh;
}

}

ChildBooksLogic::ChildBooksLogic(BookSourcePtr source, DiscoveryChildPtr child)
    : m_source(std::move(source))
    , m_child(std::move(child))
{
    m_books.setHits(m_child->books);
}

void ChildBooksLogic::open()
{
    if (m_child->books.isEmpty())
        refresh();
}

void ChildBooksLogic::refresh()
{
    if (m_loading)
        return;
    m_child->page = 1;
    m_child->books.clear();
    m_finished = false;
    retry();
}

void ChildBooksLogic::retry()
{
    m_failed = false;
    loadMore();
}

void ChildBooksLogic::loadMore()
{
    if (m_loading || m_finished || m_failed || m_child->url.isEmpty())
        return;
    m_loading = true;
    m_child->page = std::max<qint64>(m_child->page, 1);
    emit changed();
    start(load(), QStringLiteral("loading a category"));
}

void ChildBooksLogic::press(int row) const
{
    if (const BookPtr book = m_books.books().value(row))
        Navigator::shared().open(QStringLiteral("/book"), QVariant::fromValue(book));
}

PageTask<> ChildBooksLogic::load()
{
    QList<BookPtr> books;
    try {
        books = co_await SourceHttp::discoveryBooks(m_source, m_child, m_child->page);
    } catch (...) {
        m_child->failure = currentErrorText();
        qWarning().noquote() << "loading" << m_child->title + ':' << *m_child->failure;
    }
    m_failed = m_child->failure.has_value();
    if (!m_failed) {
        const auto fresh = newBooks(m_child->books, books);
        m_child->books += fresh;
        m_child->page += 1;
        m_books.setHits(m_child->books);
        m_finished = fresh.isEmpty();
    }
    m_loading = false;
    emit changed();
}

}
