// Copies what can still be read of a damaged library into a new one.
#pragma once

#include "store/schema.h"

#include <QMap>

namespace reader::store {

class Connection;

struct Salvaged {
    qint64 rows = 0;
    // How many rows each table lacks, by its name; none where nobody can tell whether something is missing.
    QMap<QByteArray, std::optional<qint64>> missing;
};

// The new file has no tables yet. Afterwards it has those that could be read, in the damaged one's version.
Salvaged salvage(const QString& damaged, Connection& target, const TableList& tables);

}
