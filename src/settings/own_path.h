// Files that a record names: a backup or a shared list may hold any text there.
#pragma once

#include "settings/folder.h"

namespace reader {

// Whether the name leads into no other folder.
bool isPlainName(const QString& fileName);

// Empty when the file would lie outside the folder.
QString ownPath(const Folder& folder, const QString& fileName);

}
