// A chapter that is a web page, as rich text that does no harm. Strangers write such pages, and the view reads any file
// that they name and takes for ever with some tables.
#pragma once

#include <QString>

namespace reader::SafeHtml {

// What the page at the address shows. Pictures come over http and https, what can be played is a link with that label, and
// tables within tables are lines. For pool threads.
QString from(const QString& html, const QString& address, const QString& playLabel);

// What the user has pressed on, as `from` wrote it.
struct Link {
    QString title;
    bool isPlayable = false;
};
Link linkTo(const QString& address, const QString& safeHtml);

}
