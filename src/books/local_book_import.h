// Takes a book's file into the library.
#pragma once

#include "model/book.h"

#include <QStringList>

namespace reader {

// Puts the book on the shelf. Another edition of one that came in under this file name leaves it there with all that the user
// did to it, unless that came in together with this one: `cameIn` are the names of such copies. `name`: the file's, which may
// have that of its folder in front. Gives the path of the library's own copy. Throws Error for a file that is none.
Task<QString> importLocalBook(QString path, QString name, QStringList cameIn = {});

// Ends when those that came in so far have their chapters.
Task<> importedBooksLoaded();

// A local book came without its file, from a net disk or a backup.
bool isFileMissing(const BookFields& book);
// Lets the user choose it. True when it is there.
Task<bool> chooseMissingFile(BookPtr book);

// Whether the chapters can be made anew from the book's file, which the user may choose. If not, the stored texts are the last
// ones, and the user is told why they stay.
Task<bool> canReadAnew(BookPtr book);

}
