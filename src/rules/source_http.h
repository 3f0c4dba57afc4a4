// What the program asks of a book source: its searches are kept for some days, its scripts get an engine for each run,
// and how well it works is stored.
//
// From the interface thread. A cancelled run throws CancelledError.
#pragma once

#include "base/logger.h"
#include "base/task.h"
#include "model/book.h"
#include "model/discovery_child.h"
#include "model/search_book.h"
#include "rules/source_analyze.h"

namespace reader::SourceHttp {

// The hits for a keyword, as an earlier search stored them or else from the site. The first hits of a source that isn't
// known to work start a test of it, which goes on by itself.
Task<QList<SearchBook>> search(BookSourcePtr source, QString keyword, qint64 page = 1);
Task<QList<BookPtr>> discoveryBooks(BookSourcePtr source, DiscoveryChildPtr entry, qint64 page);

// Fills the book and gives its table of contents. `onChapters` gets what there is after each page.
Task<QList<ChapterPtr>> updateBook(BookSourcePtr source, BookPtr book, SourceAnalyze::OnChapters onChapters);
// Null on failure, empty when the page has no text.
Task<QString> getChapterContent(BookSourcePtr source, ChapterPtr chapter, BookPtr book);

// Try the source from a search, or from its last category, down to a chapter. A source that is followed already keeps
// its log.
Task<bool> debugSource(BookSourcePtr source, QString keyword, std::shared_ptr<Logger> logger = {});
Task<bool> debugDiscovery(BookSourcePtr source, std::shared_ptr<Logger> logger = {});
// Whether the site answers.
Task<bool> testSpeed(BookSourcePtr source);

// The user ends the program: the sources that run now aren't suspected of it, and no further ones are noted.
Task<> forgetRuns();

// Gives the source an engine of its own, with all that scripts can call. One that it has stays, unless `reset`. A cancellation
// ends its scripts.
Task<> initJsEngine(BookSourcePtr source, bool reset = false, CancelToken cancel = {});
void disposeJsEngine(const BookSourcePtr& source);
// What scripts can ask of the program around the rules; nothing without an engine of its own.
void setupMoreChannels(const BookSourcePtr& source);

// Has the source's weight and response time stored when a run has changed them, unless it has another updater.
void setUpdater(const BookSourcePtr& source);

}
