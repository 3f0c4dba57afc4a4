// Simplified to traditional Chinese and back, character by character.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader::SimpleOpenCC {

// Loads the table once. The conversions need it; afterwards any thread may call them.
Task<> init();
QString simplifiedToTraditional(const QString& text);
QString traditionalToSimplified(const QString& text);
// The same for texts that differ only in this, character by character. Without the table each text stays as it is.
QString comparable(const QString& text);

}
