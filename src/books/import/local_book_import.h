// Takes a book's file into the library.
#pragma once

#include "books/book_format.h"

#include <QStringList>

namespace reader {

struct ImportedBook {
    // The book's key in the library.
    QString bookUrl;
    // The older edition of which this one lacks a part: the user may want this one in its place.
    BookPtr other;
};

// Puts the book on the shelf. A newer file of one that came in under this name takes the old one's place, with all that the user
// did to the book, unless that came in together with this one: `cameIn` are the keys of such books. `name`: the file's, which may
// have that of its folder in front. Throws Error for a file that is none.
Task<ImportedBook> importLocalBook(QString path, QString name, QStringList cameIn = {});
// The imported book goes into the other one, whatever that had. False when that has left the shelf: the imported one stays.
Task<bool> replaceLocalBook(QString bookUrl, QString imported);

// A local book came without its file, from a net disk or a backup.
bool isFileMissing(const BookFields& book);
// Lets the user choose it; null when he doesn't.
Task<std::shared_ptr<const BookFile>> chooseMissingFile(BookPtr book);
// Out of which the chapters can be made anew, the missing one too. If there is none, the stored texts are the last ones, and the
// user is told why they stay.
Task<std::shared_ptr<const BookFile>> fileOf(BookPtr book);

}
