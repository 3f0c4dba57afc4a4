// A book's details, from its own page.
#include "base/network_utils.h"
#include "base/rule_text.h"
#include "model/book_names.h"
#include "rules/source_analysis.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// Brings the results from the pool back to the real book. A member pointer names the field, so one
// pair fits both the copy and the book. A field may occur twice, and the later value counts.
struct ParsedInfo {
    // What the page tells of the book.
    std::vector<std::pair<QString BookFields::*, QString>> values;
    // Milliseconds for all the rules, `init` included, without the fetch.
    qint64 time = 0;
};

// The book is a copy. It gets each value before the next rule runs, which may read it.
ParsedInfo parseInfo(AnalyzeRule& rule, const QString& page, const RuleBookInfo& rules, const QString& site)
{
    QElapsedTimer timer;
    timer.start();
    rule.setContent(page);
    RuleValue content = page;
    if (!rules.init.isEmpty()) {
        const RuleValue value = rule.getElement(rules.init);
        if (!value.isNone())
            content = value;
    }
    // `init` had to search the whole page; the rules below search only the element that it found,
    // or still the page when it found none.
    rule.setContent(content);

    // Throws std::bad_cast unless the analysis was begun with a book.
    auto& book = dynamic_cast<Book&>(*rule.state.ruleData);
    ParsedInfo info;
    const auto set = [&](QString BookFields::* field, const QString& value) {
        if (value == book.*field)
            return;
        book.*field = value;
        rule.state.areRecordsBound = false;
        info.values.emplace_back(field, value);
    };
    // An empty result changes nothing, so the book keeps the value that it had.
    const auto read = [&](QString BookFields::* field, const QString& key, bool isUrl = false) {
        QString value = rule.getString(key, content, isUrl);
        // Only a link that was found is made absolute; an empty one stays empty and is dropped
        // below.
        if (isUrl && !value.isEmpty())
            value = NetworkUtils::getAbsoluteURL(site, value, false);
        value = StringExtensions::removeBr(value);
        // The intro has its own way of shortening. Links stay whole, since a cut one would lead
        // elsewhere, and so does ttsDices.
        if (field == &BookFields::intro)
            value = shortenedIntro(value);
        else if (!isUrl && field != &BookFields::ttsDices)
            value = shortened(value);
        if (!value.isEmpty())
            set(field, value);
    };
    // For a renamed book the site's name skips the checks in `read` and `set`: it is passed on
    // even when it is empty or unchanged.
    if (!book.renamed)
        read(&BookFields::name, rules.name);
    else
        // The rules below see the one that the user has given it.
        info.values.emplace_back(&BookFields::name, shortened(StringExtensions::removeBr(rule.getString(rules.name, content))));
    // The cleaning after it also runs when the rule finds nothing, so an author that the book
    // already had is cleaned too. If both steps change it, `values` holds two entries, the clean
    // one last.
    read(&BookFields::author, rules.author);
    set(&BookFields::author, pureAuthor(book.author));
    read(&BookFields::coverUrl, rules.coverUrl, true);
    read(&BookFields::intro, rules.intro);
    read(&BookFields::ttsDices, rules.ttsDice);
    read(&BookFields::kind, rules.kind);
    read(&BookFields::latestChapterTitle, rules.lastChapter);
    read(&BookFields::tocUrl, rules.tocUrl, true);
    read(&BookFields::wordCount, rules.wordCount);
    set(&BookFields::wordCount, pureWordCount(book.wordCount));
    info.time = timer.elapsed();
    return info;
}

}

// A failed fetch gives none, while a rule that throws goes on to run(). The parsed values are set
// only after the whole evaluation, so such a throw leaves none of them on the book.
Task<std::optional<SourcePage>> steps::getBookInfo(AnalysisPtr analysis, BookPtr book)
{
    const BookSourcePtr source = analysis->source;
    const QString name = source->bookSourceName;
    analysis->info("书籍详情[开始]: [" + name + "]");
    SourcePage page;
    try {
        page = co_await SourceAnalysis::getUrlStringData(analysis, {.url = book->bookUrl});
    } catch (...) {
        // Comes first, so that a cancelled fetch isn't marked as a failure of the site.
        analysis->cancel.throwIfCancelled();
        analysis->updateWeight(-4);
        analysis->warn("书籍详情[失败]: [" + name + "], " + currentErrorText());
        co_return std::nullopt;
    }

    // Needed before evaluate(): it makes this book the rule data that parseInfo casts.
    analysis->begin(u"书籍详情"_qs, book->bookUrl, book);
    // The job runs on the pool, so it takes its own copies of the text, rules and address.
    const auto job = [text = page.text, rules = source->ruleBookInfo, site = source->bookSourceUrl](
                         AnalyzeRule& rule) { return parseInfo(rule, text, rules, site); };
    const ParsedInfo info = co_await SourceAnalysis::evaluate(analysis, job, page.text.size());
    // Goes in the order of the rules, so the cleaned author replaces the raw one.
    for (const auto& [field, value] : info.values) {
        if (field == &BookFields::name)
            BookNames::takeFromSite(*book, value);
        else
            (*book).*field = value;
    }
    if (!book->source)
        book->source = source;
    analysis->info("书籍详情[解析][" + QString::number(info.time) + "]: [" + name + "]");
    analysis->info("书籍详情[成功]: [" + name + "], " + book->toShortString());
    // getChapters can take this page as its `bookPage`.
    co_return page;
}

}
