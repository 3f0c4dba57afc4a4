// The books that a page lists: `book` in QML.
#pragma once

#include "model/book.h"
#include "ui/lists/record_list.h"

namespace reader {

class BookList : public RecordList<BookPtr, &BookFields::bookUrl> {
    Q_OBJECT

public:
    // With further roles.
    explicit BookList(const QList<Role>& more = {});

    const QList<BookPtr>& books() const { return records(); }
    void setBooks(const QList<BookPtr>& books) { setRecords(books); }

protected:
    // A load writes into the book that is shown, and its tile says that it is under way.
    BookPtr renewed(const BookPtr& shown, const BookPtr& loaded) const override
    {
        return shown->chaptersLoading ? shown : loaded;
    }
};

}
