// What belongs to a book and lies in the library: its source, its group and its own settings.
#pragma once

#include "model/book.h"
#include "model/book_group.h"
#include "model/pair.h"

namespace reader::BookProps {

// The source that came with the book, or else the user's, which the book then keeps. Null when there is none.
Task<BookSourcePtr> getBookSource(BookPtr book);
// The same for a book that the user opens: now the source may ask for what it isn't allowed yet.
Task<BookSourcePtr> openBookSource(BookPtr book);
// Null when there is none.
Task<BookGroupPtr> bookGroup(BookPtr book);

// What `kind` tells, line by line: a name and a value, or just a value.
using Tags = QList<Pair<QString, QString>>;
Tags fullTags(const BookFields& book);
// Without dates.
Tags tags(const BookFields& book);

// How much read-aloud leaves out of each chapter. Throws when something else is stored than a whole number.
qint64 skipBeginning(const BookFields& book);
qint64 skipEnding(const BookFields& book);
void setSkipBeginning(const BookPtr& book, qint64 value);
void setSkipEnding(const BookPtr& book, qint64 value);
// Audio books without an own setting follow the user's general one.
qint64 ttsSkipBeginning(const BookFields& book);
qint64 ttsSkipEnding(const BookFields& book);

}
