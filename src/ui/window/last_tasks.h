// What must be done before the program ends, whichever way the user ends it. All together have a second.
//   LastTasks::add("forgetting the searches under way", SourceHttp::forgetRuns);
#pragma once

#include "base/task.h"

#include <functional>

namespace reader::LastTasks {

void add(QString operation, std::function<Task<>()> task);
// Never fails. Asked again, it waits for the same run.
Task<> run();

}
