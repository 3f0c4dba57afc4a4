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
    // Moves what has come to the place of the folder, which is empty.
    void moveTo(const QString& folder) const;
    // Takes the files back when the library could not take them in, but for the databases: these have changed there, or are what
    // is wrong.
    void takeBack(const QString& folder) const;
    void drop() const;

    // Drops the arrivals of which nobody fetched the rest for some days.
    static void dropOld();

private:
    static QString allFolder();

    QString m_folder;
};

}
