/*
 * Offers each book itself as the first role, before further ones.
 */
#include "ui/books/book_list.h"

namespace reader {

BookList::BookList(const QList<Role>& more)
    : RecordList(QList<Role> {{"book", [](const BookPtr& book) { return book; }}} + more, Hidden::isDropped)
{
}

}
