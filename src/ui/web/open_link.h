// Opens links outside the program, or in its own web page.
#pragma once

#include "base/task.h"

#include <QString>

class QUrl;

namespace reader {

// With the program that the desktop has for it; false when there is none.
Task<bool> openWithProgram(QUrl url);

// With the desktop's program, else in the program's own web page. False when neither can: the user has been told.
Task<bool> openLinkUrl(QString link);

// In the program's own web page. Nothing for no address.
void openWeb(const QString& url, const QString& title);

}
