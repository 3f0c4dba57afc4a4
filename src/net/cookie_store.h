// The cookies of the program, kept between runs. Belongs to the interface thread.
#pragma once

#include "net/http_client.h"

#include <QNetworkCookie>

#include <memory>

namespace reader {

class CookieJar;

namespace CookieStore {

// Opens the jar; once, at start-up. Throws when it is open already.
Task<> setup();
// None before `setup`.
std::shared_ptr<CookieJar> cookieJar();

// Keeps the cookies as if the address had answered with them, perhaps to a source alone. Throws before `setup`.
void addCookies(const QString& uri, const QList<QNetworkCookie>& cookies, const QString& source = {});

// Names and values that the address gets; none before `setup`.
std::vector<std::pair<QString, QString>> cookiesFor(const QString& url, const std::optional<SourceCookies>& source = {});
// Keeps what an answer sets.
void storeFrom(const HttpResponse& response, const std::optional<SourceCookies>& source = {});

}

}
