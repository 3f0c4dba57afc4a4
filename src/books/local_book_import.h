// Takes a plain-text or EPUB file into the library.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

// Puts the book on the shelf, or leaves it there with all that the user did to it. Throws Error for a file that is none.
Task<> importLocalBook(QString path);

}
