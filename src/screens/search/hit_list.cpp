/*
 * Shows hits as rows, each either a single book or the first of a group whose books m_groups
 * keeps.
 */
#include "screens/search/hit_list.h"

namespace reader {

HitList::HitList() : BookList({{"count", [this](const BookPtr& book) { return int(booksOf(book).size()); }}}) { }

void HitList::setHits(const QList<BookPtr>& books)
{
    // Groups from an earlier setGroups() would otherwise give a single book their count.
    m_groups.clear();
    setBooks(books);
}

void HitList::setGroups(const Searcher::Results& groups)
{
    QList<BookPtr> firsts;
    m_groups.clear();
    for (const auto& group : groups) {
        // A group must hold at least one book.
        firsts.append(group->books.first());
        m_groups[group->books.first()->bookUrl] = group->books;
    }
    setBooks(firsts);
}

QList<BookPtr> HitList::booksAt(int row) const
{
    const BookPtr book = books().value(row);
    return book ? booksOf(book) : QList<BookPtr>();
}

}
