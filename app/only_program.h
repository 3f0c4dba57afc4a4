// Two programs over one data folder would overwrite each other's preferences.
#pragma once

namespace reader {

// False when another program has the data folder: its window comes to the front, and this one has to end.
bool isOnlyProgram();

}
