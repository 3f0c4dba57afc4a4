// Looks after the program's files: handing them out, cleaning up, steps after an update.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

// Copies a temporary file to a place that the user picks, and deletes it. True when it was saved.
Task<bool> shareFile(QString path);

// What a new version has to put right once.
Task<> versionCheck();
// Deletes the reader's themes, also those that the user made.
Task<> removeReaderTheme();
// Empties the folder of what can be had again.
Task<> clearCache();
// Deletes cached files that are 8 days old.
Task<> cleanUpExpiredCacheFiles();
// Puts the files of the book folder on the shelf that are not there. Gives how many book files there are.
Task<qint64> scanAndShiftLocalBooks();

}
