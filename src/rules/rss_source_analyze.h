// What a feed's rules make of its site: categories, their articles, and an article's content.
#pragma once

#include "base/task.h"
#include "model/pair.h"
#include "rules/rss_parser.h"

namespace reader::RssSourceAnalyze {

// A name and an address.
using Sort = Pair<QString, QString>;

// Never empty and never fails: without categories it is the site itself.
Task<QList<Sort>> getSortUrls(RssSourcePtr source);
// Without a page's number the address is a link that a page gave: its scripts learn nothing of the source. Nothing is asked where
// that would be the `former` request again.
Task<RssPage> getArticles(
    QString sortName, QString sortUrl, RssSourcePtr source, std::optional<qint64> page, QString former = {});
Task<QString> getContent(RssArticlePtr article, QString contentRule, RssSourcePtr source);
// What the site wants to be asked with; a script may compute it.
Task<TextMap> getHeaders(RssSourcePtr source);
// The one address of a source without lists; none when it fails or takes more than 10 s.
Task<std::optional<QString>> getSingleUrl(RssSourcePtr source);

// Whether the address answers with a feed, which needs no rules. False when that isn't known in 5 s.
Task<bool> isFeed(RssSourcePtr source, QString address);

// An article's HTML with the source's style, or one that fits images and text to the window.
QString clHtml(const RssSourceFields& source, const QString& html);

}
