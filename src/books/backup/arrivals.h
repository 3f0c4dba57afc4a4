// What has come from a net disk, until all of it is there. It stays when a download is cut off, and the next one goes on with it.
#pragma once

#include "books/backup/library_files.h"

namespace reader {

// For the pool. These throw Error.
class Arrivals {
public:
    explicit Arrivals(const QString& disk) : m_folder(allFolder() + '/' + disk) { }

    QString placeOf(const QString& path) const { return m_folder + '/' + path; }
    bool isEmpty() const;
    // Drops what isn't wanted, or is another state of the file, and gives what is still to come.
    QList<LibraryFile> missing(const QList<LibraryFile>& wanted) const;
    // In place of the folder, which is empty.
    void moveTo(const QString& folder) const;
    // When they could not be taken in. The databases have changed there, or are what is wrong.
    void takeBack(const QString& folder) const;
    void drop() const;

    // Those that nobody fetched the rest of for some days.
    static void dropOld();

private:
    static QString allFolder();

    QString m_folder;
};

}
