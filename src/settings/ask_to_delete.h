// Asked before something goes that takes long to make again, by its name, and before several things go at once.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

Task<bool> askToDelete(QString name);
// A single one goes without a question.
Task<bool> askToDelete(qsizetype count);

}
