// Looks after the program's files: handing them out, cleaning up, steps after an update.
#pragma once

#include "base/my_progress.h"
#include "base/task.h"

#include <QString>

namespace reader {

// Copies a temporary file to a place that the user picks, and deletes it. False when none was picked; fails when it can't be
// written there.
Task<bool> shareFile(QString path);

// What a new version has to put right once.
Task<> versionCheck();
// Deletes the reader's themes, also those that the user made.
Task<> removeReaderTheme();
// Removes what nobody needs any more from both databases, in steps that are added to the progress. Never fails.
Task<> optimizeUserData(std::shared_ptr<MyProgress> progress);
// Empties the folder of what can be had again, in a step that is added to the progress.
Task<> clearCache(std::shared_ptr<MyProgress> progress = nullptr);
// Deletes cached files that are 8 days old.
Task<> cleanUpExpiredCacheFiles();
// Puts the files of the book folder on the shelf that are not there. Gives how many book files there are.
Task<qint64> scanAndShiftLocalBooks();

}
