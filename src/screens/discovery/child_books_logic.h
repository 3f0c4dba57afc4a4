// One category of a source: the books on its pages, which come as the user scrolls.
#pragma once

#include "model/book_source.h"
#include "model/discovery_child.h"
#include "screens/search/hit_list.h"
#include "ui/lists/paged_load.h"

#include <QObject>
#include <qqmlregistration.h>

namespace reader {

class ChildBooksLogic : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(reader::RecordModel* books READ books CONSTANT)
    Q_PROPERTY(reader::PagedLoad* pages READ pages CONSTANT)

public:
    ChildBooksLogic(BookSourcePtr source, DiscoveryChildPtr child);

    QString title() const { return m_child->title; }
    const QString& url() const { return m_child->url; }
    HitList* books() { return &m_books; }
    PagedLoad* pages() { return &m_pages; }

    // When it is first seen: what an earlier visit has loaded is still there.
    Q_INVOKABLE void open();
    Q_INVOKABLE void press(int row) const;

private:
    PageTask<bool> load(int page);

    BookSourcePtr m_source;
    DiscoveryChildPtr m_child;
    HitList m_books;
    PagedLoad m_pages;
};

}
