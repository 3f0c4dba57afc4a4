// Where a book's chapters come from.
#pragma once

#include "model/chapter.h"

#include <functional>

namespace reader {

enum class BookFamily { source, web, txt, epub, unsupported };

constexpr bool isNetwork(BookFamily family) { return family == BookFamily::source || family == BookFamily::web; }
constexpr bool isLocal(BookFamily family) { return !isNetwork(family); }

// Gets all chapters that a load has found so far.
using OnChapters = std::function<void(const QList<ChapterPtr>&)>;

}
