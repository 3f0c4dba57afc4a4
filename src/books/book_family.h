// Where a book's chapters come from.
#pragma once

namespace reader {

enum class BookFamily { source, web, txt, epub, unsupported };

constexpr bool isNetwork(BookFamily family) { return family == BookFamily::source || family == BookFamily::web; }
constexpr bool isLocal(BookFamily family) { return !isNetwork(family); }

}
