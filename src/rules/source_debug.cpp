// Runs that try a source from its list of books down to a chapter.
#include "model/book_source_explore.h"
#include "rules/source_analysis.h"

#include <QDebug>

namespace reader {

namespace {

// What isn't text is judged by whether its last chapter can be had.
Task<bool> fetchChapter(AnalysisPtr analysis, ChapterPtr chapter)
{
    const BookSourcePtr source = analysis->source;
    // Audio may be long: that it begins to come is enough.
    const auto type = source->bookSourceType == 1 ? AnalyzeUrl::ResponseType::stream : AnalyzeUrl::ResponseType::bytes;
    // Whether the request throws decides the result; the size is only logged. Success gets the
    // same marks as a text chapter in getChapterContent: 2 from a respondTime of 1000 on, 1 below
    // it.
    try {
        const QByteArray data
            = co_await SourceAnalysis::getUrlRawData(analysis, {.url = chapter->url, .baseUrl = chapter->bookUrl}, type);
        qInfo().noquote() << "res:" << data.size() << "bytes";
        analysis->updateWeight(source->respondTime >= 1000 ? 2 : 1);
        co_return true;
    } catch (...) {
        // A cancelled run leaves here by an exception, so that it isn't marked down by the -2
        // below.
        analysis->cancel.throwIfCancelled();
        qInfo().noquote() << "err:" << currentErrorText();
    }
    analysis->updateWeight(-2);
    co_return false;
}

// Goes from the book's details to its list of chapters and then to the last chapter alone. The
// page that getBookInfo returns is handed on to getChapters, so the order is fixed. The book
// passed in is changed: it keeps the chapters found.
Task<bool> debugBook(AnalysisPtr analysis, BookPtr book)
{
    const auto page = co_await steps::getBookInfo(analysis, book);
    book->chapters = co_await steps::getChapters(analysis, book, page, true, {});
    if (book->chapters.isEmpty())
        co_return false;
    const ChapterPtr last = book->chapters.last();
    if (analysis->source->bookSourceType != 0)
        co_return co_await fetchChapter(analysis, last);
    // With debug set, only the chapter's first page is read, so the list of other chapters may
    // stay empty. A first page that can't be loaded gives an empty text instead of an exception,
    // unless the run was cancelled.
    last->content = co_await steps::getChapterContent(analysis, last, {}, true);
    co_return !last->content->isEmpty();
}

// The books of the last category that has an address.
Task<QList<BookPtr>> booksOfLastCategory(AnalysisPtr analysis)
{
    const BookSourcePtr source = analysis->source;
    if (source->exploreUrl.isEmpty())
        co_return {};
    // A script may list the categories.
    const auto children = co_await SourceAnalysis::evaluate(analysis, [](AnalyzeRule& rule) {
        return BookSourceExplore::getDiscoveryChildren(static_cast<const BookSource&>(*rule.source()));
    });
    // Searched from the back: if the last entry has no address and the one before it has, that one
    // is taken.
    const auto last = std::find_if(children.rbegin(), children.rend(), [](const auto& child) { return !child->url.isEmpty(); });
    if (last == children.rend())
        co_return {};
    co_return co_await steps::getDiscoveryBooks(analysis, *last, true, 1);
}

Task<bool> debugSource(AnalysisPtr analysis, QString keyword)
{
    QList<BookPtr> books = co_await steps::searchBooks(analysis, keyword, 1, true);
    if (books.isEmpty())
        books = co_await booksOfLastCategory(analysis);
    // Must come before the marks below: a cancelled run that found no books would otherwise count
    // as a source without any.
    analysis->cancel.throwIfCancelled();
    bool works = false;
    if (!books.isEmpty()) {
        works = co_await debugBook(analysis, books.first());
        // A weight of 0 means that no step has left a mark. With a book at hand that gives -4;
        // without any book, the check further down gives -1.
        if (analysis->source->weight == 0)
            analysis->updateWeight(-4);
    }
    if (analysis->source->weight == 0)
        analysis->updateWeight(-1);
    co_return works;
}

Task<bool> debugExplore(AnalysisPtr analysis)
{
    const QList<BookPtr> books = co_await booksOfLastCategory(analysis);
    analysis->cancel.throwIfCancelled();
    // The first book is only touched when the list has one, since && skips the right side
    // otherwise.
    co_return !books.isEmpty() && co_await debugBook(analysis, books.first());
}

// The weight is reset before any step runs, because debugSource reads a 0 afterwards as "not
// marked yet".
AnalysisPtr beginDebugging(const BookSourcePtr& source)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, SourceAnalysis::newRule(*source), source->cancelToken);
    analysis->resetWeight();
    return analysis;
}

}

Task<bool> SourceAnalyze::ana_debugBook(BookSourcePtr source, BookPtr book, std::shared_ptr<AnalyzeRule> rule)
{
    // The book's own token goes first, so cancelling the book ends its test; the source's token
    // serves when the book has none. Unlike beginDebugging, this keeps the weight the source
    // already has.
    const auto token = book->cancelToken ? book->cancelToken : source->cancelToken;
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, token);
    return SourceAnalysis::run(analysis, debugBook(analysis, book));
}

Task<bool> SourceAnalyze::ana_debugSource(BookSourcePtr source, QString keyword)
{
    const auto analysis = beginDebugging(source);
    const QString place = "[" + source->bookSourceName + "|" + source->bookSourceUrl + "]";
    analysis->info("调试书源[开始]: " + place);
    QElapsedTimer timer;
    timer.start();
    // Awaited here rather than returned, so that the closing line can tell the result and the
    // milliseconds taken. An exception skips that line.
    const bool works = co_await SourceAnalysis::run(analysis, debugSource(analysis, keyword));
    analysis->info(u"调试书源[结束][耗时: %1]: "_qs.arg(timer.elapsed()) + place + (works ? ": 成功" : ": 失败"));
    co_return works;
}

Task<bool> SourceAnalyze::ana_debugExplore(BookSourcePtr source)
{
    const auto analysis = beginDebugging(source);
    const QString place = "[" + source->bookSourceName + "|" + source->bookSourceUrl + "]";
    analysis->info("调试发现[开始]: " + place);
    QElapsedTimer timer;
    timer.start();
    const bool works = co_await SourceAnalysis::run(analysis, debugExplore(analysis));
    analysis->info(u"调试发现[结束][%1]: "_qs.arg(timer.elapsed()) + place + (works ? ": 成功" : ": 失败"));
    co_return works;
}

}
