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
    start(load(this), QStringLiteral("loading a category"));
}

void ChildBooksLogic::press(int row) const
{
    if (const BookPtr book = m_books.books().value(row))
        Navigator::shared().open(QStringLiteral("/book"), QVariant::fromValue(book));
}

Task<> ChildBooksLogic::load(QPointer<ChildBooksLogic> self)
{
    const DiscoveryChildPtr child = self->m_child;
    QList<BookPtr> books;
    try {
        books = co_await SourceHttp::discoveryBooks(self->m_source, child, child->page);
    } catch (...) {
        child->failure = currentErrorText();
        qWarning().noquote() << "loading" << child->title + ':' << *child->failure;
    }
    if (!self)
        co_return;
    if (child->failure) {
        self->m_loading = false;
        self->m_failed = true;
        emit self->changed();
        co_return;
    }
    const auto fresh = newBooks(child->books, books);
    child->books += fresh;
    child->page += 1;
    self->m_books.setHits(child->books);
    self->m_loading = false;
    self->m_finished = fresh.isEmpty();
    emit self->changed();
}

}
