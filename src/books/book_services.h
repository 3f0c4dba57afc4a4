// What books ask of services that other libraries bring. Each sets its function at start-up; until then the user is told
// that it isn't supported yet.
#pragma once

#include "books/book_family.h"
#include "model/book.h"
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

// Takes over a backup. `reinstall`: it holds exported tables.
inline std::function<Task<>(QString path, bool reinstall)> restoreZipFile;

}
