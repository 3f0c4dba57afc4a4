// What the user must have seen.
#pragma once

#include "base/task.h"
#include "settings/trans.h"

namespace reader {

// A dialog that goes only by its button. The text is named by its key.
Task<> warn(QString text, Trans::Parameters parameters);

}
