/*
 * Brings the rows to a new list at little cost to the views. setBooks tries three ways in turn:
 * the same addresses in the same order only swap the records, a small difference is played as
 * removals, moves and insertions, and a larger one resets the model. The selection is held by
 * address and not by row, so it outlasts all three and is then cut to the books still there.
 */
#include "screens/shelf/book_list.h"

#include <QThreadPool>

#include <algorithm>

namespace reader {

namespace {
// Single moves cost views more than a new start.
constexpr int mostSteps = 32;

QSet<QString> addresses(const QList<BookPtr>& books)
{
    QSet<QString> urls;
    urls.reserve(books.size());
    for (const BookPtr& book : books)
        urls.insert(book->bookUrl);
    return urls;
}
}

void BookList::setBooks(const QList<BookPtr>& books)
{
    const auto count = m_books.size();
    // This second hold on the old books keeps them from being freed while the rows change.
    auto old = m_books;
    if (std::ranges::equal(books, m_books, {}, &Book::bookUrl, &Book::bookUrl)) {
        replaceAll(books);
    } else if (!adapt(books)) {
        beginResetModel();
        m_books = books;
        endResetModel();
    }
    if (!m_selected.isEmpty())
        changeSelection(m_selected & addresses(books));
    if (count != m_books.size())
        emit countChanged();
    // Thousands of books take longer to free than a frame. Those that somebody still watches are freed here.
    old.removeIf([](const BookPtr& book) { return book.use_count() > 1; });
    QThreadPool::globalInstance()->start([old = std::move(old)] { });
}

void BookList::replaceAll(const QList<BookPtr>& books)
{
    const QList<BookPtr> old = std::exchange(m_books, books);
    for (qsizetype i = 0; i < old.size(); ++i) {
        // Its load writes into the old one, and its tile shows that it is under way.
        if (old[i]->chaptersLoading)
            m_books[i] = old[i];
    }
    if (!books.isEmpty())
        emit dataChanged(index(0), index(count() - 1), {BookRole});
}

bool BookList::adapt(const QList<BookPtr>& books)
{
    // An empty list has no place to keep, so filling it goes through the reset.
    if (m_books.isEmpty())
        return books.isEmpty();
    int steps = 0;
    const QSet<QString> kept = addresses(books);
    // From the bottom up, so that a removal doesn't shift the rows still to be checked.
    for (int row = count() - 1; row >= 0; --row) {
        if (kept.contains(m_books[row]->bookUrl))
            continue;
        // Giving up halfway is allowed: each step was announced in full, so the model is
        // consistent when setBooks resets it.
        if (++steps > mostSteps)
            return false;
        beginRemoveRows({}, row, row);
        m_books.removeAt(row);
        endRemoveRows();
    }
    const QSet<QString> known = addresses(m_books);
    // The rows above this one already match. From A B C to C A D, B has gone by now, C moves from
    // 1 to 0, A fits, and D goes in at 2: three steps.
    for (int row = 0; row < books.size(); ++row) {
        const QString& url = books[row]->bookUrl;
        if (row < count() && m_books[row]->bookUrl == url)
            continue;
        if (++steps > mostSteps)
            return false;
        if (known.contains(url)) {
            // The rows before this one are settled and this one differs, so the book is found
            // further down. A move always goes upwards, which lets the row serve as destination as
            // it is.
            const auto same
                = std::find_if(m_books.cbegin() + row, m_books.cend(), [&](const BookPtr& book) { return book->bookUrl == url; });
            const int from = int(same - m_books.cbegin());
            beginMoveRows({}, from, from, {}, row);
            m_books.move(from, row);
            endMoveRows();
        } else {
            // Those that come together go in together.
            const int first = row;
            // A run of new neighbours counts as one step, however long it is.
            while (row + 1 < books.size() && !known.contains(books[row + 1]->bookUrl))
                ++row;
            beginInsertRows({}, first, row);
            for (int i = first; i <= row; ++i)
                m_books.insert(i, books[i]);
            endInsertRows();
        }
    }
    // The addresses fit now, but the books that stayed are still the old records.
    replaceAll(books);
    return true;
}

QList<BookPtr> BookList::selected() const
{
    QList<BookPtr> books;
    std::ranges::copy_if(
        m_books, std::back_inserter(books), [this](const BookPtr& book) { return m_selected.contains(book->bookUrl); });
    return books;
}

void BookList::toggle(int row)
{
    if (row < 0 || row >= count())
        return;
    // Changed as a copy, since changeSelection compares it with m_selected and would see no
    // difference otherwise.
    QSet<QString> selected = m_selected;
    if (!selected.remove(m_books[row]->bookUrl))
        selected.insert(m_books[row]->bookUrl);
    changeSelection(selected);
}

void BookList::selectAll() { changeSelection(addresses(m_books)); }

void BookList::clearSelection() { changeSelection({}); }

void BookList::changeSelection(const QSet<QString>& selected)
{
    if (selected == m_selected)
        return;
    m_selected = selected;
    if (!m_books.isEmpty())
        emit dataChanged(index(0), index(count() - 1), {SelectedRole});
    emit selectionChanged();
}

QVariant BookList::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= count())
        return {};
    const BookPtr& book = m_books[index.row()];
    if (role == BookRole)
        return QVariant::fromValue(book);
    return role == SelectedRole ? QVariant(m_selected.contains(book->bookUrl)) : QVariant();
}

}
