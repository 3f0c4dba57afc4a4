// Books as files for others, and the change to another source or table of contents.
#pragma once

#include "books/long_job.h"
#include "model/book.h"

namespace reader::BookOnRead {

// As a text file, at a place that the user picks. Asks first when chapters are missing.
Task<> export_(BookPtr book);
// Every chapter's title and text. False when the file couldn't be written completely.
Task<bool> saveTo(BookPtr book, QString path);
// The export of many books, for the page from which they come.
LongJob& exportJob();
// Their addresses and sources, for another reader to import.
Task<> shareList(QList<BookPtr> books);
// As text files in one zip, at a place that the user picks first. Books without any text are left out. Gives the names of those
// that were exported.
Task<QStringList> exports(QList<BookPtr> books);

// Lets the user choose. Gives the book to go on with, or null when nothing changed.
Task<BookPtr> changeSource(BookPtr book);

}
