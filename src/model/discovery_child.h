// One discovery category of a book source.
#pragma once

#include "base/json.h"

#include <QList>
#include <QString>

#include <memory>
#include <optional>

namespace reader {

class Book;
struct DiscoveryChild;
using DiscoveryChildPtr = std::shared_ptr<DiscoveryChild>;

struct DiscoveryChild {
    QString title;
    // Empty: the category loads nothing.
    QString url;
    // The source's name and address.
    QString parent;
    QString baseUrl;

    // What was loaded so far, and the page to load next. Not stored.
    QList<std::shared_ptr<Book>> books;
    qint64 page = 0;
    // Why the last page that was asked for didn't come; none when it did.
    std::optional<QString> failure;

    // Blank for anything but an object; fails at a value that is no text.
    static DiscoveryChildPtr fromJson(const Json& json);
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
