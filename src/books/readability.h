// Reads one web page as a part of a book: over HTTP, and in a hidden browser where a script writes what is wanted.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"
#include "model/story.h"
#include "net/http_client.h"

#include <functional>

namespace reader::Readability {

// Whether a page has what is wanted of it.
using Enough = std::function<bool(const Story&)>;
bool hasText(const Story& story);
bool hasChapters(const Story& story);
// Whether the story has all chapters, not just the newest ones, as some pages list them until a script has fetched the rest.
bool hasAllChapters(const Story& story);

// The story of the page, as far as it can be read; empty for a page that is no part of a book. Fails when the page doesn't
// come: with an HttpError if the site refuses it. `base` is where the link was found.
Task<Story> parseStory(QString link, QString base, Enough enough, CancelToken cancel = {});

// The same of the page as the server sends it, without a browser. Empty or failed where that isn't enough.
Task<Story> parseAnswer(QString url, QString base, CancelToken cancel = {});

// A page in view asks the site under that name. Where a site first asks whether a person comes, its cookie counts with the name
// that got it: from then on, pages of that site are read under it.
void noteVisit(const QString& site, const QString& userAgent);
// The name for the site of that address, if a page in view has asked it.
std::optional<QString> visitorAt(const QString& url);

// The site has no such page.
bool isGone(const HttpError& error);

// The story with no more text, links and chapters than a book can have.
Story limited(Story story);

}
