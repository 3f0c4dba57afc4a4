// Records on their way to others.
#pragma once

#include "base/json.h"
#include "base/task.h"

#include <memory>

namespace reader {

// Asks whether the logins and keys in a list go along, naming them, and empties them if not. False when the user calls it off.
Task<bool> askAboutSecrets(std::shared_ptr<Json> list);

}
