// Two programs over one data folder would overwrite each other's preferences.
#pragma once

#include <QStringList>

namespace reader {

// False when another program has the data folder: it opens the links, its window comes to the front, and this one has to end.
bool isOnlyProgram(const QStringList& links);

}
