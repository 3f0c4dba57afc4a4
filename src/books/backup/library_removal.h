// Deletes files of the library.
#pragma once

#include "base/task.h"

#include <QStringList>

namespace reader {

// Deletes the files whose paths begin so. One that can't be deleted stays. The rows of books stay too.
Task<> removeFromLibrary(QStringList prefixes);

}
