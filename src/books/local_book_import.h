// Takes a plain-text or EPUB file into the library.
#pragma once

#include "model/book.h"

#include <QString>

namespace reader {

// Puts the book on the shelf, or leaves it there with all that the user did to it: a file of the same name is another
// edition. Gives the path of the library's own copy. Throws Error for a file that is none.
Task<QString> importLocalBook(QString path, QString name);

// Whether the chapters can be made anew from the book's file. If not, the stored texts are the last ones, and the user is told
// why they stay.
Task<bool> canReadAnew(BookPtr book);

}
