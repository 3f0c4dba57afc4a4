// One category of a source: the books on its pages, which come as the user scrolls.
#pragma once

#include "base/page_task.h"
#include "model/book_source.h"
#include "model/discovery_child.h"
#include "screens/search/hit_list.h"

#include <QObject>

namespace reader {

class ChildBooksLogic : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(reader::HitList* books READ books CONSTANT)
    Q_PROPERTY(bool loading MEMBER m_loading NOTIFY changed)
    // It is the first page that loads.
    Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY changed)
    // The last page brought nothing new.
    Q_PROPERTY(bool finished MEMBER m_finished NOTIFY changed)
    // A page didn't come: it is asked for again when the user wants it.
    Q_PROPERTY(bool failed MEMBER m_failed NOTIFY changed)

public:
    ChildBooksLogic(BookSourcePtr source, DiscoveryChildPtr child);

    QString title() const { return m_child->title; }
    const QString& url() const { return m_child->url; }
    HitList* books() { return &m_books; }
    bool isRefreshing() const { return m_loading && m_child->page == 1; }

    // When it is first seen: what an earlier visit has loaded is still there.
    Q_INVOKABLE void open();
    // From the first page on.
    Q_INVOKABLE void refresh();
    Q_INVOKABLE void loadMore();
    Q_INVOKABLE void retry();
    Q_INVOKABLE void press(int row) const;

signals:
    void changed();

private:
    PageTask<> load();

    BookSourcePtr m_source;
    DiscoveryChildPtr m_child;
    HitList m_books;
    bool m_loading = false;
    bool m_finished = false;
    bool m_failed = false;
};

}
