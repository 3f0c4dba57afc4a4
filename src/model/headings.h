// Finds a chapter again in another list of the same book, by its title.
#pragma once

#include <QHash>
#include <QString>

#include <utility>

namespace reader {

// A title, and how many chapters before it have the same. Each volume may begin with a "第一章".
using Heading = std::pair<QString, int>;

class Headings {
public:
    Heading next(const QString& title) { return {title, m_seen[title]++}; }
    int count(const QString& title) const { return m_seen.value(title); }

private:
    QHash<QString, int> m_seen;
};

}
