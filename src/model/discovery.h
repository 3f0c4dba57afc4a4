// An entry of the discovery screen with its categories.
#pragma once

#include "base/json.h"
#include "model/book_source.h"
#include "model/discovery_child.h"

#include <QList>

#include <memory>

namespace reader {

struct Discovery {
    QString name;
    QString url;
    QString icon;
    QString group;
    bool enabled = true;
    QList<DiscoveryChildPtr> children;
    // Not stored: the source that the entry belongs to, an empty one of its own until it is set.
    BookSourcePtr source = std::make_shared<BookSource>();

    // A new entry, named by the time.
    static Discovery empty();
    Json toJson() const;
};

}
