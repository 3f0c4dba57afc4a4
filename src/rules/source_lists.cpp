// Lists of books: search results and the pages of discovery categories.
#include "base/fault_notes.h"
#include "base/network_utils.h"
#include "base/regex.h"
#include "base/screen.h"
#include "rules/source_analysis.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// On one page. The library and the list of hits take each of them.
constexpr qsizetype kMostBooks = 5000;

// What one page gave. The count takes in items beyond the limit: of 6000 items it says 6000, while
// there are 5000 books, or one in a debug run. Each book has its time in milliseconds at the same
// index.
struct ParsedBooks {
    qsizetype found = 0;
    QList<BookPtr> books;
    QList<qint64> times;
};

// Runs on the pool with a copy of the source's fields. The book's pointer to its source therefore
// stays empty here, and parseBooks sets it once the job is done.
BookPtr parseBook(AnalyzeRule& rule, const RuleValue& item, const RuleSearch& rules, const BookSourceFields& source)
{
    auto book = std::make_shared<Book>();
    book->origin = source.bookSourceUrl;
    book->originName = source.bookSourceName;
    book->type = source.bookSourceType;
    book->respondTime = source.respondTime;
    book->sourceWeight = source.weight;
    // In this order: the variables that one rule puts are there for the next.
    book->name = shortened(rule.getString(rules.name, item));
    book->author = pureAuthor(shortened(rule.getString(rules.author, item)));
    book->bookUrl = rule.getString(rules.bookUrl, item, true);
    book->coverUrl = rule.getString(rules.coverUrl, item, true);
    // Only a cover that the rule found is resolved against the source's address; without one the
    // field stays empty.
    if (!book->coverUrl.isEmpty())
        book->coverUrl = NetworkUtils::getAbsoluteURL(source.bookSourceUrl, book->coverUrl, false);
    book->latestChapterTitle = shortened(rule.getString(rules.lastChapter, item));
    book->intro = shortenedIntro(rule.getString(rules.intro, item));
    book->wordCount = pureWordCount(shortened(rule.getString(rules.wordCount, item)));
    book->kind = shortened(rule.getString(rules.kind, item));
    return book;
}

Task<ParsedBooks> parseBooks(AnalysisPtr analysis, QString stage, SourcePage page, RuleSearch rules, bool debug)
{
    analysis->begin(stage, analysis->source->bookSourceUrl);
    // The job owns copies of the page, the rules and the source's fields, because it runs on
    // another thread while the source's record may change.
    const auto job
        = [page, rules, debug, source = BookSourceFields(*analysis->source), cancel = analysis->cancel](AnalyzeRule& rule) {
              // The list rule is given no content of its own, so the page must be set first. The
              // rules for a book get their item passed instead.
              rule.setContent(page.text);
              const RuleValue::List items = rule.getElements(rules.bookList);
              ParsedBooks parsed;
              parsed.found = items.size();
              // For a debug run the first item is enough. A shorter list gives what it has, an
              // empty one no books.
              for (const RuleValue& item : items.mid(0, debug ? 1 : kMostBooks)) {
                  // A page can have thousands of items, so a cancelled run ends between two books
                  // rather than after the last.
                  cancel.throwIfCancelled();
                  QElapsedTimer timer;
                  timer.start();
                  parsed.books += parseBook(rule, item, rules, source);
                  parsed.times += timer.elapsed();
                  if (debug && parsed.books.last()->name.isEmpty())
                      FaultNotes::add(u"书名为空"_qs);
              }
              return parsed;
          };
    const ParsedBooks parsed = co_await SourceAnalysis::evaluate(analysis, job, page.text.size());
    for (const BookPtr& book : parsed.books)
        book->source = analysis->source;
    co_return parsed;
}

void logParsed(const SourceAnalysis& analysis, const ParsedBooks& parsed)
{
    if (!analysis.isLogged())
        return;
    // The name is filled in last, so a percent sign with a digit in it isn't taken for a place to
    // fill.
    for (const qint64 time : parsed.times)
        analysis.info(u"列表书籍[解析][%1]: [%2]"_qs.arg(time).arg(analysis.source->bookSourceName));
}

}

// A site that fails isn't thrown but stored as the source's failure, with an empty list as the
// result. An empty list without a failure means that nothing was found. Cancellations are thrown,
// and so is what parseBooks throws.
Task<QList<BookPtr>> steps::searchBooks(AnalysisPtr analysis, QString keyword, qint64 page, bool debug)
{
    const BookSourcePtr source = analysis->source;
    source->failure.reset();
    source->isBarred = false;
    // Negative weights are tested here too, but not for categories: at -5 a search tests the site
    // first, while a category is loaded at once.
    if (source->weight <= 0 && !co_await testSpeed(analysis)) {
        analysis->cancel.throwIfCancelled();
        source->failure = analysis->problem;
        co_return {};
    }

    const QString place = "[" + source->bookSourceName + "|" + keyword + "]";
    analysis->info("搜索书籍[开始]: " + place);
    SourcePage found;
    try {
        found = co_await SourceAnalysis::getUrlStringData(analysis, {.url = source->searchUrl, .key = keyword, .page = page});
    } catch (...) {
        // The handler catches a cancellation as well. Without this line a search that the user
        // stops would lower the source's weight and count as its failure.
        analysis->cancel.throwIfCancelled();
        source->failure = currentErrorText();
        analysis->updateWeight(-5);
        analysis->warn("搜索书籍[失败]: " + place + ", " + *source->failure);
        co_return {};
    }
    const ParsedBooks parsed = co_await parseBooks(analysis, u"搜索书籍"_qs, found, source->ruleSearch, debug);
    analysis->info("搜索书籍[成功]: " + place + ", 共" + QString::number(parsed.found) + "本");
    logParsed(*analysis, parsed);
    co_return parsed.books;
}

Task<QList<BookPtr>> steps::getDiscoveryBooks(AnalysisPtr analysis, DiscoveryChildPtr child, bool debug, qint64 page)
{
    const BookSourcePtr source = analysis->source;
    // The failure belongs to the category, so one broken category doesn't mark the whole source.
    child->failure.reset();
    if (source->weight == 0 && !co_await testSpeed(analysis)) {
        analysis->cancel.throwIfCancelled();
        child->failure = analysis->problem;
        co_return {};
    }

    const QString place = "[" + source->bookSourceName + "|" + child->title + "]";
    analysis->info("发现书籍[开始]: " + place);
    SourcePage found;
    try {
        found = co_await SourceAnalysis::getUrlStringData(analysis, {.url = child->url, .page = page});
    } catch (...) {
        analysis->cancel.throwIfCancelled();
        // The exception can be asked for only while the handler runs. The category gets the reason
        // that Screen gives, the log the error's own text.
        child->failure = Screen::shared().reasonOf(std::current_exception());
        // A failed category costs weight only while the weight is 0; a failed search costs it at
        // any weight.
        if (source->weight == 0)
            analysis->updateWeight(-5);
        analysis->warn("发现书籍[失败]: " + place + ", " + currentErrorText());
        co_return {};
    }
    const ParsedBooks parsed = co_await parseBooks(analysis, u"发现书籍"_qs, found, source->ruleExplore, debug);
    analysis->info("发现书籍[成功]: " + place + ", 共" + QString::number(parsed.found) + "本");
    logParsed(*analysis, parsed);
    co_return parsed.books;
}

}
