// The zip of a backup while it grows beside its place. It holds passwords: only its owner can read it, and what a program that
// ended has left is removed by the next start.
#pragma once

#include <QFile>

namespace reader {

// For the pool. These throw Error.
class UnfinishedBackup {
public:
    explicit UnfinishedBackup(const QString& target);
    // Removes the zip, unless it was finished.
    ~UnfinishedBackup();
    Q_DISABLE_COPY_MOVE(UnfinishedBackup)

    QFile& file() { return m_file; }
    // Puts the zip in its place.
    void finish();

    // Removes what programs that have ended left. For the time before the first backup begins.
    static void removeOld();

private:
    QString m_target;
    // The file that says where the zip lies.
    QString m_note;
    QFile m_file;
};

}
