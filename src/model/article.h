// The readable article of a web page.
#pragma once

#include "base/json.h"

namespace reader {

struct Article {
    QString title;
    QString byline;
    QString dir;
    QString lang;
    // As HTML, and as plain text.
    QString content;
    QString textContent;
    qint64 length = 0;
    QString excerpt;
    QString siteName;

    // Throws at a value of a wrong kind.
    static Article fromJson(const Json& map);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
