// Says beforehand what a clean-up of the library deletes.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

Task<QString> cleanUpNote();

}
