// A way to reach the maker: a community group, a contact link or an image.
#pragma once

#include "base/json.h"

namespace reader {

struct FeedbackChannel {
    qint64 id = 0;
    QString type;
    QString name;
    QString icon;
    QString image;
    QString link;
    // Shown when there is no link.
    QString desc;
    // What a tap does: 1 copies the link, 2 shows the image, everything else opens the link.
    qint64 click = 0;

    // Throws at a value of a wrong kind.
    static FeedbackChannel fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
