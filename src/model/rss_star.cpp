/*
 * Gives a starred article as JSON, with its fields' names as keys, `starTime` among them as a
 * number.
 */
#include "model/rss_star.h"

namespace reader {

Json RssStar::toJson() const
{
    return {{"origin", origin}, {"sort", sort}, {"title", title}, {"starTime", starTime}, {"link", link}, {"pubDate", pubDate}, {"description", description}, {"content", content}, {"image", image}, {"variable", variable}};
}

}
