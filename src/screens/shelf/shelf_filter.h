// Narrows the shelf to books of a group, a length or an age: one choice at most of each kind.
#pragma once

#include "model/book_group.h"
#include "model/fetch.h"
#include "ui/lists/list_filter.h"

#include <qqmlregistration.h>

namespace reader {

class ShelfFilter : public reader::ListFilter {
    Q_OBJECT
    QML_ELEMENT

public:
    ShelfFilter();

    void setGroups(const QList<BookGroupPtr>& groups);
    void applyTo(BookFetch& fetch) const;
};

}
