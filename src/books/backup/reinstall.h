// The library without its databases: tables that a new installation imports. They lie as JSON files in the reinstall folder.
#pragma once

#include "base/task.h"

namespace reader::Reinstall {

// The name of a file that says: what lies beside it is still to be imported.
inline const QString marker = QStringLiteral("unfinished");

// Fails when a table can't be written.
Task<> exportTables();
// Goes on where a former import was cut off. Fails with what could not be imported; the folder stays then.
Task<> importTables();
// An import ended with the program.
bool isUnfinished();

}
