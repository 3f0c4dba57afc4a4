// A list that comes page by page, as the user scrolls. A refresh begins anew: what is under way from before it ends.
//
//   PageTask<bool> load(int page);     // page 1 replaces what is listed; false when nothing new came: it was the last one
//   PagedLoad m_pages {this, &RssArticleLogic::load, QStringLiteral("loading the articles")};
//
// PagedView asks for the pages, and shows how they come.
#pragma once

#include "base/page_task.h"

#include <QObject>
#include <qqmlregistration.h>

namespace reader {

class PagedLoad : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
    // It is the first page that loads.
    Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY changed)
    // The last page brought nothing new.
    Q_PROPERTY(bool finished READ isFinished NOTIFY changed)
    // Why a page didn't come, in words for the user: it is asked for again when the user wants it.
    Q_PROPERTY(QString failure READ failure NOTIFY changed)

public:
    // `next`: the first page that isn't listed yet.
    template <typename O>
    PagedLoad(O* object, PageTask<bool> (O::*load)(int page), QString operation, int next = 1)
        : m_load([object, load](int page) { return (object->*load)(page); })
        , m_operation(std::move(operation))
        , m_next(next)
    {
    }

    bool isLoading() const { return m_loading; }
    bool isRefreshing() const { return m_loading && m_next == 1; }
    bool isFinished() const { return m_finished; }
    const QString& failure() const { return m_failure; }

    Q_INVOKABLE void refresh();
    // The next page, if there may be one and none is under way.
    Q_INVOKABLE void loadMore();
    // The page that didn't come.
    Q_INVOKABLE void retry();

signals:
    void changed();

private:
    void begin();
    PageTask<> run();

    std::function<PageTask<bool>(int page)> m_load;
    QString m_operation;
    int m_next;
    PageTask<> m_run;
    bool m_loading = false;
    bool m_finished = false;
    QString m_failure;
};

}
