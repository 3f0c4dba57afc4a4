// What the user must have seen.
#pragma once

#include "base/task.h"

namespace reader {

// A dialog that goes only by its button. The text is named by its key; "@path" in it stands for the path.
Task<> warn(QString text, QString path);

}
