// Asked before anything goes that the user has made or collected: one thing by its name, several with their number.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

Task<bool> askToDelete(QString name);
// Of none there is nothing to ask, and nothing to delete.
Task<bool> askToDelete(qsizetype count);

}
