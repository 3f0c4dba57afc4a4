// Opens links outside the program, or in its own web page.
#pragma once

#include "base/task.h"
#include "model/base_source.h"

#include <QString>
#include <QVariantMap>

class QUrl;

namespace reader {

// Opens an address with the program that the desktop has for it. Unless that is a browser, the user is asked. False when there is
// no program.
Task<bool> openWithProgram(QUrl url);

// Opens a link with the desktop's program, else in the program's own web page. False when neither can: the user has been told.
Task<bool> openLinkUrl(QString link);

// What a web page is told that the user opens for a source, perhaps to prove to be no machine: what the site sets then as
// cookies goes to the source, too. Nothing without a source.
QVariantMap visitFor(const BaseSource* source);
// Opens the program's own web page, with its parameters. Ends when the page is closed. What isn't opened for one of the source's
// books may lead on to any site: then the source gets logins from its own only.
Task<> openPageFor(
    std::shared_ptr<const BaseSource> source, QList<std::pair<QString, QString>> parameters, bool staysHome = false);
// The page where the user signs in for a source (see `SourceRights::signIn`).
Task<> openLogin(std::shared_ptr<const BaseSource> source, QString page, QString title);

// False, and the user is told, while no host of the maker's is set: its pages and adverts would lead nowhere.
bool makerAnswers();

// Opens an address in the program's own web page. Nothing for no address.
void openWeb(const QString& url, const QString& title);

}
