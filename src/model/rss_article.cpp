/*
 * Writes an article's stored fields as JSON and copies articles with another `variable`.
 */
#include "model/rss_article.h"

namespace reader {

Json RssArticleFields::toJson() const
{
    return {
        {"origin", origin},
        {"sort", sort},
        {"title", title},
        {"order", order},
        {"link", link},
        {"pubDate", pubDate},
        {"description", description},
        {"content", content},
        {"image", image},
        {"read", read},
        {"variable", variable},
    };
}

RssArticle RssArticle::copyWith(const std::optional<QString>& variable) const
{
    // Takes just the stored fields along, so the copy starts without the variables that rules have
    // set on this object. No argument keeps `variable`, while an empty text clears it.
    RssArticleFields fields = *this;
    fields.variable = variable.value_or(fields.variable);
    return RssArticle(std::move(fields));
}

}
