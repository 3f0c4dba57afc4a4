// Reads a list of articles from a page: by the feed's own rules, or as standard RSS or Atom. For pool threads.
#pragma once

#include "model/rss_article.h"
#include "model/rss_source.h"

#include <QList>

namespace reader {

using RssArticlePtr = std::shared_ptr<RssArticle>;

struct RssPage {
    QList<RssArticlePtr> articles;
    // The address of the next page, or none.
    std::optional<QString> next;
    // What was asked for. The same again brings nothing new.
    QString request;
};

namespace RssParserByRule {
// Scripts put the page's variables into `ruleData`. Throws an Error for an empty page.
RssPage parseXML(const std::optional<QString>& body, const QString& redirectUrl, RssSource& source,
    const std::shared_ptr<RssSource>& ruleData, const QString& sortName, const QString& sortUrl);
}

namespace RssParserDefault {
// Throws an Error for what is no XML.
RssPage parseXML(const QString& sortName, const QString& xml, const QString& origin);
// How the feed calls itself; none for what is no feed. Its beginning is enough.
std::optional<QString> titleOf(const QString& xml);
// Pictures that a site's scripts would load name their address where browsers don't look.
QString showLazyPictures(const QString& html);
// The address of the first image in a piece of HTML.
std::optional<QString> getImageUrl(const QString& html);
}

}
