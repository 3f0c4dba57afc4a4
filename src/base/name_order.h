// Sorts names as people count: "三体2" before "三体10", "第九部" before "第十部".
#pragma once

#include <QCollator>

namespace reader {

// Belongs to one thread.
class NameOrder {
public:
    NameOrder();

    // Below 0 when the first one comes first. Only the same name gives 0.
    int compare(const QString& name, const QString& other) const;

private:
    QCollator m_collator;
};

}
