// The zip of a backup while it grows beside its place. It holds passwords: only its owner can read it, and what a program that
// ended has left is removed by the next start.
#pragma once

#include <QFile>

namespace reader {

// For the pool. These throw Error.
class UnfinishedBackup {
public:
    explicit UnfinishedBackup(const QString& target);
    // Removes it, unless it was finished.
    ~UnfinishedBackup();
    Q_DISABLE_COPY_MOVE(UnfinishedBackup)

    QFile& file() { return m_file; }
    // Puts it in its place.
    void finish();

    // Before the first one begins.
    static void removeOld();

private:
    QString m_target;
    // Says where it lies.
    QString m_note;
    QFile m_file;
};

}
