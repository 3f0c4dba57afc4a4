// One article of a feed.
#pragma once

#include "model/rule_data.h"

namespace reader {

struct RssArticleFields {
    // The address of the feed; with `link` it names the article.
    QString origin;
    QString sort;
    QString title;
    qint64 order = 0;
    QString link;
    QString pubDate;
    QString description;
    QString content;
    QString image;
    qint64 read = 0;
    // The variables of the analysis that found it, as text. Not the record's own variables.
    QString variable;

    Json toJson() const;
};

class RssArticle : public RssArticleFields, public RuleDataInterface {
public:
    explicit RssArticle(RssArticleFields fields = {}) : RssArticleFields(std::move(fields)) { }

    Json toJson() const override { return RssArticleFields::toJson(); }
    RssArticle copyWith(const std::optional<QString>& variable = std::nullopt) const;

    QString key() const override { return origin + '-' + link; }
};

}
