// What a book source does with its rules: it searches its site, lists a category, reads a book's details, its table of
// contents and its chapters, and tells how well all that works.
//
// From the interface thread. A cancelled run throws CancelledError and leaves the source's marks as they were. Each
// takes the cancel token of the record that it works for, or else the source's, and the source's engine, and keeps
// both to its end.
#pragma once

#include "base/task.h"
#include "model/book.h"
#include "model/discovery_child.h"

#include <functional>

namespace reader {

class AnalyzeRule;

// `BookSource::respondTime` of a site that didn't answer.
inline constexpr qint64 kUnreachableTime = 300'000;

// A fetched page.
struct SourcePage {
    QString text;
    // Where its links start from; empty: the address of what it was fetched for.
    QString address = {};
    // Where it came from in the end, after redirects; empty when a POST brought it.
    QString answered = {};
};

namespace SourceAnalyze {

// The source's own evaluator, made on first use. The runs below use it when they are given none, and take no evaluator
// that was made elsewhere.
std::shared_ptr<AnalyzeRule> analyzeRule(const BookSourcePtr& source);

// A site that doesn't answer gives no books; the record that was asked for, the source or the category, then has a `failure`.
Task<QList<BookPtr>> ana_searchBooks(
    BookSourcePtr source, QString keyword, qint64 page = 1, std::shared_ptr<AnalyzeRule> rule = {}, bool debug = false);
Task<QList<BookPtr>> ana_getDiscoveryBooks(
    BookSourcePtr source, DiscoveryChildPtr child, std::shared_ptr<AnalyzeRule> rule = {}, bool debug = false, qint64 page = 1);

// Fills the book; gives its page, or none on failure.
Task<std::optional<SourcePage>> ana_getBookInfo(BookSourcePtr source, BookPtr book, std::shared_ptr<AnalyzeRule> rule = {});

// Called with all chapters so far after each page.
using OnChapters = std::function<void(const QList<ChapterPtr>&)>;
// `bookPage` is the book's page, or none.
Task<QList<ChapterPtr>> ana_getChapters(BookSourcePtr source, BookPtr book, std::optional<SourcePage> bookPage,
    std::shared_ptr<AnalyzeRule> rule = {}, bool debug = false, OnChapters onChapters = {});

// The chapter's text, empty on failure. Reading on from page to page stops at any of the book's other chapters.
Task<QString> ana_getChapterContent(BookSourcePtr source, ChapterPtr chapter, QStringList chapterUrls,
    std::shared_ptr<AnalyzeRule> rule = {}, bool debug = false);

// Marks how well the source works, and has it stored when that changes.
void ana_updateWeight(const BookSourcePtr& source, qint64 value);
// Whether the site answers; false, without any mark, when it was cancelled.
Task<bool> ana_testSpeed(BookSourcePtr source);

// Details, table of contents and last chapter of one book.
Task<bool> ana_debugBook(BookSourcePtr source, BookPtr book, std::shared_ptr<AnalyzeRule> rule = {});
// These try the source from a search, or from a category, down to a chapter.
Task<bool> ana_debugSource(BookSourcePtr source, QString keyword);
Task<bool> ana_debugExplore(BookSourcePtr source);

}

}
