// An entry of the discovery screen with its categories.
#pragma once

#include "base/json.h"

#include <QList>

#include <memory>

namespace reader {

class BookSource;
struct DiscoveryChild;

struct Discovery {
    QString name;
    QString url;
    QString icon;
    QString group;
    bool enabled = true;
    QList<std::shared_ptr<DiscoveryChild>> children;
    // Not stored: the source that the entry belongs to.
    std::shared_ptr<BookSource> source;
};

}
