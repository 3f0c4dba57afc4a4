// What kind of book it is, by where it comes from.
#pragma once

#include "model/book.h"

namespace reader {

enum class BookFamily { source, web, txt, epub, unsupported };

namespace BookOnRead {

BookFamily family(const BookFields& book);
// Its pages come from the network.
inline bool isWeb(const BookFields& book) { return family(book) <= BookFamily::web; }
// Its cover lies in the cover folder, taken out of its file.
inline bool coverEmbedded(const BookFields& book) { return family(book) == BookFamily::epub; }
// The source's name, or the kind of file.
QString displayOrigin(const BookFields& book);

}

}
