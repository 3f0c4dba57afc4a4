// A folder can't be made, or not be written.
#pragma once

#include "base/task.h"

namespace reader {

struct FolderError : Error {
    explicit FolderError(const QString& path) : Error("can't write to the folder " + path), path(path) { }
    QString path;
};

}
