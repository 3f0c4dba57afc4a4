// A copy of a database that is in use. It is made in steps, between which other statements run; what they write is in the
// copy too.
#pragma once

#include "store/connection.h"

struct sqlite3_backup;

namespace reader::store {

// Belongs to the thread of the connection, which it must not outlive.
class FileCopy {
public:
    FileCopy(Connection& source, const QString& path);
    ~FileCopy();
    Q_DISABLE_COPY_MOVE(FileCopy)

    // Copies some more pages. True when the copy is whole.
    bool step();
    double progress() const;

private:
    std::unique_ptr<Connection> m_target;
    sqlite3_backup* m_backup;
};

}
