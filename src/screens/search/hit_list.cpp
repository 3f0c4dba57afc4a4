#include "screens/search/hit_list.h"

namespace reader {

void HitList::setHits(const QList<BookPtr>& books)
{
    m_groups.clear();
    setBooks(books);
}

void HitList::setGroups(const Searcher::Results& groups)
{
    QList<BookPtr> firsts;
    m_groups.clear();
    for (const auto& group : groups) {
        firsts.append(group->books.first());
        m_groups[group->books.first()->bookUrl] = group->books;
    }
    setBooks(firsts);
    if (!firsts.isEmpty())
        emit dataChanged(index(0), index(count() - 1), {CountRole});
}

QList<BookPtr> HitList::booksAt(int row) const
{
    const BookPtr book = books().value(row);
    return book ? m_groups.value(book->bookUrl, {book}) : QList<BookPtr>();
}

QVariant HitList::data(const QModelIndex& index, int role) const
{
    return role == CountRole ? QVariant(int(booksAt(index.row()).size())) : BookList::data(index, role);
}

QHash<int, QByteArray> HitList::roleNames() const
{
    auto names = BookList::roleNames();
    names[CountRole] = "count";
    return names;
}

}
