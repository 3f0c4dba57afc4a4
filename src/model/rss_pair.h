// One tab of a feed, with the articles loaded so far.
#pragma once

#include "model/rss_article.h"
#include "model/rss_source.h"

#include <QList>

namespace reader {

struct RssPair {
    QString name;
    QString url;
    QList<RssArticle> articles;
    RssSourcePtr source;
};

}
