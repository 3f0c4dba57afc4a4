// What books ask of services that other libraries bring. Each sets its function at start-up; until then the user is told
// that it isn't supported yet.
#pragma once

#include "base/screen.h"
#include "books/book_family.h"
#include "model/book.h"
#include "model/cache_book.h"
#include "settings/trans.h"

#include <functional>

namespace reader::BookServices {

// Opens a book where its type belongs. Ends when the user has left it.
inline std::function<Task<>(BookPtr)> gotoRead = [](BookPtr) -> Task<> { co_return; };

// Web pages as books. Until they are set a load fails.
inline std::function<Task<>(BookPtr, OnChapters)> loadFromWeb = [](BookPtr, OnChapters) -> Task<> {
    throw Error(Trans::tr(QStringLiteral("common_unsupported")));
    co_return;
};
inline std::function<Task<>(ChapterPtr, BookPtr)> loadContentFromWeb = [](ChapterPtr, BookPtr) -> Task<> {
    throw Error(Trans::tr(QStringLiteral("common_unsupported")));
    co_return;
};

// Downloads an address, and hands the finished file to the import.
inline std::function<Task<>(QString url)> download;

// Takes over a backup. `reinstall`: it holds exported tables.
inline std::function<Task<>(QString path, bool reinstall)> restoreZipFile;

// Starts or stops caching a book for reading offline. Who sets the function sets the flag: screens offer it then.
inline bool hasCache = false;
struct CacheRequest {
    BookPtr book;
    bool justStart = false;
    bool showDialog = true;
    bool showToast = true;
};
inline std::function<Task<CacheBookPtr>(CacheRequest)> cacheBook = [](CacheRequest) -> Task<CacheBookPtr> {
    Screen::shared().toast(Trans::tr(QStringLiteral("common_unsupported")));
    co_return {};
};

}
