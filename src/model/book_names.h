// What a book is called and was called: its site may give it another name, and so may its reader. What was made for it under one
// of them, a cleaning rule or a voice, goes on to work.
#pragma once

#include "model/book.h"

#include <QStringList>

namespace reader::BookNames {

// All names of the book, the present one first.
QStringList all(const BookFields& book);
// The name that the site gives the book. Empty when that isn't known: the reader had renamed the book before such names were
// kept.
QString ofSite(const BookFields& book);
// The name under which other sites may have the book.
QString toSearch(const BookFields& book);

// The reader gives it a name, which stays whatever the site says.
void rename(BookFields& book, const QString& name);
// The site tells its own name for the book. Nothing changes when that is empty.
void takeFromSite(BookFields& book, const QString& name);

}
