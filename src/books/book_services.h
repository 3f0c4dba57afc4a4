// What books ask of services that other libraries bring. Each sets its function at start-up; until then the user is told
// that it isn't supported yet.
#pragma once

#include "model/book.h"
#include "model/cache_book.h"

#include <functional>

namespace reader::BookServices {

// Opens a book where its type belongs.
inline std::function<void(BookPtr)> gotoRead;

// Web pages as books.
inline std::function<Task<>(BookPtr, std::function<void(const QList<ChapterPtr>&)> onChapters)> loadFromWeb;
inline std::function<Task<>(ChapterPtr, BookPtr)> loadContentFromWeb;

// Downloads an address, and hands the finished file to the import.
inline std::function<Task<>(QString url)> download;

// Takes over a backup. `reinstall`: it holds exported tables.
inline std::function<Task<>(QString path, bool reinstall)> restoreZipFile;

struct CacheRequest {
    BookPtr book;
    bool justStart = false;
    bool showDialog = true;
    bool showToast = true;
};
inline std::function<Task<CacheBookPtr>(CacheRequest)> cacheBook;

}
