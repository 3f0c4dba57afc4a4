// A starred feed article. Its table exists for other builds; this one has no use for it.
#pragma once

#include "base/json.h"

namespace reader {

struct RssStar {
    QString origin;
    QString sort;
    QString title;
    qint64 starTime = 0;
    QString link;
    QString pubDate;
    QString description;
    QString content;
    QString image;
    QString variable;

    Json toJson() const
    {
        return {{"origin", origin}, {"sort", sort}, {"title", title}, {"starTime", starTime}, {"link", link},
            {"pubDate", pubDate}, {"description", description}, {"content", content}, {"image", image}, {"variable", variable}};
    }
    QString toString() const { return toText(toJson()); }
};

}
