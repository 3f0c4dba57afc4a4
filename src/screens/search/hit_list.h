// What a search has found. A row may stand for several books of one name: `count` in QML says how many.
#pragma once

#include "books/searcher.h"
#include "ui/books/book_list.h"

namespace reader {

class HitList : public BookList {
    Q_OBJECT

public:
    HitList();

    // Lists each book for itself.
    void setHits(const QList<BookPtr>& books);
    void setGroups(const Searcher::Results& groups);
    // All that the row stands for.
    QList<BookPtr> booksAt(int row) const;

private:
    QList<BookPtr> booksOf(const BookPtr& book) const { return m_groups.value(book->bookUrl, {book}); }

    // The books of a group, by the address of the one that stands for them.
    QHash<QString, QList<BookPtr>> m_groups;
};

}
