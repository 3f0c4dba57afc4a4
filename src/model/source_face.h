// What lists show of a book source: reading thousands of them with all their rules takes seconds.
#pragma once

#include <QString>

namespace reader {

struct SourceFace {
    QString url;
    QString name;
    QString group;
    qint64 weight = 0;
    qint64 respondTime = 0;
    bool enabled = false;
    bool enabledExplore = false;
    // The source has a discovery address and the rule that reads its lists.
    bool hasDiscovery = false;
    // The whole address of its login page; empty without one.
    QString loginUrl;

    bool discovers() const { return enabledExplore && hasDiscovery; }
    bool operator==(const SourceFace&) const = default;
};

}
