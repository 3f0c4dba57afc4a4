// What books ask of others. The first two functions are there from the beginning, and only tests replace them. The others are
// set when the program starts, by libraries above this one: Browser::setup() and addScreens().
#pragma once

#include "books/book_on_web.h"
#include "model/book.h"
#include "model/story.h"
#include "net/http_client.h"
#include "settings/trans.h"

#include <functional>

namespace reader::BookServices {

// Web pages as books.
inline std::function<Task<>(BookPtr, OnChapters)> loadFromWeb = BookOnWeb::loadFromWeb;
inline std::function<Task<>(ChapterPtr, BookPtr)> loadContentFromWeb = ChapterOnWeb::loadContentFromWeb;

// Set at the start. Reads a page in a hidden browser, again and again until `enough` accepts its story or 5 seconds have
// passed. Without a browser, or if the page doesn't come, the story is empty. The cookies go along. One page at a time.
inline std::function<Task<Story>(QString url, std::function<bool(const Story&)> enough, SourceCookies cookies)> readInBrowser
    = [](QString, std::function<bool(const Story&)>, SourceCookies) -> Task<Story> { co_return Story(); };

// Set at the start. Empties what the browser engine can fetch again. False when it doesn't run: then its folder in the cache
// may go.
inline std::function<bool()> clearBrowserCache = [] { return false; };
constexpr auto browserCache = "browser";

// Set at the start; until then the user is told that it isn't supported yet. Takes over a backup. `reinstall`: it holds
// exported tables.
inline std::function<Task<>(QString path, bool reinstall)> restoreZipFile;

}
