/*
 * Deletes files by the beginnings of their paths, on the pool, after waiting for its turn among
 * the takeovers and while the library is held.
 */
#include "books/backup/library_removal.h"

#include "books/backup/library_files.h"
#include "books/backup/takeover.h"

#include <QFile>

namespace reader {

namespace {

Task<> removeAll(QStringList prefixes)
{
    co_await runOnPool([prefixes] {
        for (const LibraryFile& file : LibraryFiles::all()) {
            // An empty list deletes nothing, but an empty prefix would match every file.
            if (LibraryFiles::hasPrefix(file.path, prefixes))
                QFile::remove(LibraryFiles::placeOf(file.path));
        }
    });
}

}

Task<> removeFromLibrary(QStringList prefixes)
{
    const auto turn = co_await Takeover::turns().turn();
    // Else what is deleted would be written again.
    co_await Takeover::whileHeld([prefixes] { return removeAll(prefixes); });
}

}
