// Finds a place again after the text around it has changed: by the words that stand there.
#pragma once

#include "model/book_props.h"

namespace reader {

// So many characters are kept with a book, which is written at every turn.
inline constexpr qint64 kKeptWords = 240;

// With the words that begin there.
BookProps::Place placeAt(const QString& chapterUrl, const QString& text, qint64 start);

// Where the place's words begin in the chapter's text as it is now. Of those that have gone, the first ones behind them count;
// among repeated ones, those nearest to the old count. Converted ones are found once the table for that is loaded.
qint64 foundIn(const QString& text, const BookProps::Place& place);
// The same between two texts.
qint64 placeOfWords(const QString& before, qint64 place, const QString& now);

}
