// One category of a feed: its articles, which come page by page, and the way into each.
#pragma once

#include "rules/rss_source_analyze.h"
#include "rules/source_hosts.h"
#include "rules/source_texts.h"
#include "ui/lists/paged_load.h"
#include "ui/lists/record_list.h"

#include <QVariantMap>
#include <qqmlregistration.h>

namespace reader {

// An article as the list shows it.
struct ArticleFace {
    // Link and title: feeds have articles without a link.
    QString key;
    QString title;
    // What the article says, or when it appeared.
    QString summary;
    QString image;
    QVariantMap imageHeaders;
    RssArticlePtr article;
};

class RssArticleLogic : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(int style READ style CONSTANT)
    Q_PROPERTY(reader::RecordModel* articles READ articles CONSTANT)
    Q_PROPERTY(reader::PagedLoad* pages READ pages CONSTANT)
    // The key of the article whose text is fetched.
    Q_PROPERTY(QString opening MEMBER m_opening NOTIFY openingChanged)

public:
    RssArticleLogic(RssSourcePtr source, RssSourceAnalyze::Sort category);

    QString title() const { return shortened(m_category.first); }
    int style() const { return int(m_source->articleStyle); }
    RecordList<ArticleFace, &ArticleFace::key>* articles() { return &m_articles; }
    PagedLoad* pages() { return &m_pages; }
    // The feed's page was left: nothing more opens.
    bool hasEnded() const { return m_source->cancelToken && m_source->cancelToken->isCancelled(); }

    Q_INVOKABLE void open(const QString& key);

signals:
    void openingChanged();

private:
    PageTask<bool> load(int page);
    PageTask<> show(RssArticlePtr article);

    RssSourcePtr m_source;
    RssSourceAnalyze::Sort m_category;
    QSet<QString> m_known;
    // The address of the next page, where the last one has named it.
    QString m_next;
    // The last one that came of the category's address and a page's number.
    QString m_request;
    std::optional<TextMap> m_headers;
    RecordList<ArticleFace, &ArticleFace::key> m_articles;
    PagedLoad m_pages {this, &RssArticleLogic::load, QStringLiteral("loading the articles of a feed")};
    PageTask<> m_show;
    QString m_opening;
};

}
