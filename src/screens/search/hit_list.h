// What a search has found. A row may stand for several books of one name: `count` in QML says how many.
#pragma once

#include "books/searcher.h"
#include "screens/shelf/book_list.h"

namespace reader {

class HitList : public BookList {
    Q_OBJECT

public:
    enum { CountRole = SelectedRole + 1 };

    // Each for itself.
    void setHits(const QList<BookPtr>& books);
    void setGroups(const Searcher::Results& groups);
    // All that the row stands for.
    QList<BookPtr> booksAt(int row) const;

    QVariant data(const QModelIndex& index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

private:
    // By the address of the book that stands for them.
    QHash<QString, QList<BookPtr>> m_groups;
};

}
