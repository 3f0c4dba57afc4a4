// What a book is called and was called: its site may give it another name, and so may its reader. What was made for it under one
// of them, a cleaning rule or a voice, goes on to work.
#pragma once

#include "model/book.h"

#include <QStringList>

namespace reader::BookNames {

// The present one first.
QStringList all(const BookFields& book);
// Its site's own. Empty when that isn't known: the reader had renamed the book before such names were kept.
QString ofSite(const BookFields& book);
// Under which other sites may have it.
QString toSearch(const BookFields& book);

// The reader gives it a name, which stays whatever the site says.
void rename(BookFields& book, const QString& name);
// The site tells its own. Nothing changes when that is empty.
void takeFromSite(BookFields& book, const QString& name);

}
