// The browser engine, larger than all the rest of the program: the first page that needs the engine loads it.
#pragma once

#include "base/task.h"
#include "books/book_services.h"
#include "model/story.h"
#include "settings/folder.h"
#include "ui/web/browser_engine.h"

namespace reader::Browser {

// Null where the engine's package is missing or the engine can't run. Lives as long as the program.
Task<BrowserEngine*> engine();
// Whether the engine can build its sandbox: never for root, and for nobody where user namespaces are switched off.
bool hasSandbox();

// Where the engine keeps what sites store, and what can be had again.
inline Folder storage() { return Folder(QStringLiteral("browser"), FsEntities::supportPath()); }
inline Folder cache() { return Folder(QString::fromLatin1(BookServices::browserCache), FsEntities::cachePath()); }

// Gives the jar what the pages in view have as cookies of a site (a registered domain), so that requests of book sources are
// signed in too.
void saveCookies(BrowserEngine& engine, const QString& site);
// Names and values of the cookies that pages in view, or the jar, have of the site.
QSet<QByteArray> valuesAt(BrowserEngine& engine, const QString& site);
// Gives a source, by its rights, the cookies that are new since `valuesAt` gave `before` (see `SourceRights::addCookies`).
void giveNewCookies(BrowserEngine& engine, const QString& site, std::optional<QSet<QByteArray>>& before, const QString& source);
// Gives the engine what the jar has of the site: the engine writes its cookies late, and a crash costs it the last ones. The site
// would take the user for somebody new, and the jar's cookies would go with the next `saveCookies`.
void giveCookies(BrowserEngine& engine, const QString& site);

// What a page's script, run where `JsEngine::storyJS` is known, tells of the page: a story as JSON, or nothing.
extern const QString storyCall;
// Nothing when the page holds no story. A page can tell whatever it likes.
Task<std::optional<Story>> storyOf(QVariant told);

// Fills what BookServices asks of the browser.
void setup();

// BookServices::readInBrowser
Task<Story> read(QString url, std::function<bool(const Story&)> enough, SourceCookies cookies);

}
