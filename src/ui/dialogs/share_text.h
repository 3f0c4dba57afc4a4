// Shows a text that the user wants to pass on, with a button that copies it: desktops have no common way to share.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader {

Task<> shareText(QString title, QString text);

}
