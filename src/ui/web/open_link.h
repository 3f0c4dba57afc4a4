// Opens links outside the program, or in its own web page.
#pragma once

#include "base/task.h"

#include <QString>

class QUrl;

namespace reader {

// With the program that the desktop has for it, once the user agrees unless it is a browser. False when there is none.
Task<bool> openWithProgram(QUrl url);

// With the desktop's program, else in the program's own web page. False when neither can: the user has been told.
Task<bool> openLinkUrl(QString link);

// The page where the user signs in for a source, in the program's own web page. From then on the source shares the site's
// cookies. Ends when the page is closed.
Task<> openLogin(QString source, QString page, QString title);

// False, and the user is told, while no host of the maker's is set: its pages and adverts would lead nowhere.
bool makerAnswers();

// In the program's own web page. Nothing for no address.
void openWeb(const QString& url, const QString& title);

}
