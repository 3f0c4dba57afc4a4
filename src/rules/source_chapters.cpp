// A book's table of contents, over any number of pages.
#include "base/network_utils.h"
#include "rules/source_analysis.h"
#include "rules/source_texts.h"

#include <QSet>

namespace reader {

namespace {

struct ParsedToc {
    qsizetype found = 0;
    QList<ChapterPtr> chapters;
    QStringList nextLinks;
    qint64 totalTime = 0;
    qint64 listTime = 0;
};

QList<ChapterPtr> parseItems(
    AnalyzeRule& rule, const RuleValue::List& items, const RuleToc& rules, const Chapter& blank, const CancelToken& cancel)
{
    QList<ChapterPtr> chapters;
    for (const RuleValue& item : items) {
        cancel.throwIfCancelled();
        const QString url = rule.getString(rules.chapterUrl, item, true);
        if (url.isEmpty() || url == blank.bookUrl)
            continue;
        const QString title = shortened(rule.getString(rules.chapterName, item));
        if (title.isEmpty())
            continue;
        auto chapter = std::make_shared<Chapter>(static_cast<const ChapterFields&>(blank));
        chapter->bookName = blank.bookName;
        chapter->url = url;
        chapter->title = title;
        chapters += std::move(chapter);
    }
    return chapters;
}

ParsedToc parseToc(
    AnalyzeRule& rule, const SourcePage& page, const RuleToc& rules, const Chapter& blank, bool debug, const CancelToken& cancel)
{
    ParsedToc toc;
    QElapsedTimer timer;
    timer.start();
    // The last page's list may have been read by a regular expression, which its own rules then followed.
    rule.state.isRegex = false;
    rule.setContent(page.text);
    if (!page.text.isEmpty()) {
        const RuleValue::List items = rule.getElements(rules.chapterList);
        toc.listTime = timer.elapsed();
        toc.found = items.size();
        toc.chapters = parseItems(rule, debug ? items.mid(0, 3) : items, rules, blank, cancel);
    }
    rule.state.isRegex = false;
    toc.nextLinks = distinctLinks(page.address, rule.getStringList(rules.nextTocUrl));
    toc.totalTime = timer.elapsed();
    return toc;
}

// A table of contents in more pages than this is a site that has no end.
constexpr int kMaxPages = 1000;
// Ten times as many as the longest novels have.
constexpr qsizetype kMostChapters = 200'000;

// One run over the pages of a table of contents.
struct Toc {
    AnalysisPtr analysis;
    BookPtr book;
    bool debug;
    SourceAnalyze::OnChapters onChapters;
    QString place;
    ReadPages pages = {};
    QList<ChapterPtr> chapters = {};
    QSet<QStringList> lists = {};
    QStringList firstPage = {};

    // False for a page that was there before.
    bool add(const ParsedToc& page)
    {
        QStringList urls;
        for (const ChapterPtr& chapter : page.chapters)
            urls += chapter->url;
        // Behind the last page some sites show one again: its chapters have their places.
        if (lists.contains(urls))
            return false;
        lists += urls;
        // Above its own chapters each page may have the newest ones, or the first one: they have no place there.
        const auto own = std::ranges::mismatch(std::as_const(urls), std::as_const(firstPage)).in1;
        chapters += page.chapters.mid(own - urls.cbegin());
        if (firstPage.isEmpty())
            firstPage = urls;
        if (onChapters)
            onChapters(chapters);
        return true;
    }

    // Whether the last chapter that the book had before is among them.
    bool hasEnd() const
    {
        const auto isEnd = [this](const ChapterPtr& chapter) { return chapter->url == book->chapters.last()->url; };
        return book->chapters.isEmpty() || std::ranges::any_of(chapters, isEnd);
    }
};
using TocPtr = std::shared_ptr<Toc>;

Task<ParsedToc> parsePage(TocPtr toc, SourcePage page)
{
    Chapter blank;
    blank.bookUrl = toc->book->bookUrl;
    blank.baseUrl = toc->analysis->source->bookSourceUrl;
    const BookSourcePtr source = toc->analysis->source;
    const auto job = [page, rules = source->ruleToc, fields = ChapterFields(blank), name = toc->book->name, debug = toc->debug,
                         cancel = toc->analysis->cancel](AnalyzeRule& rule) {
        Chapter blank(fields);
        blank.bookName = name;
        return parseToc(rule, page, rules, blank, debug, cancel);
    };
    if (!page.text.isEmpty())
        toc->analysis->info("目录单页[解析]: " + toc->place + "]");
    const ParsedToc parsed = co_await SourceAnalysis::evaluate(toc->analysis, job, page.text.size());
    if (!page.text.isEmpty()) {
        toc->analysis->info(
            u"目录单页[解析][%1|%2|%3]: "_qs.arg(parsed.totalTime).arg(parsed.listTime).arg(parsed.totalTime - parsed.listTime)
            + toc->place + u"] : %1条数据 -> %2章"_qs.arg(parsed.found).arg(parsed.chapters.size()));
    }
    co_return parsed;
}

struct NextPage {
    bool isNew = false;
    QStringList links = {};
};

// None when the page can't be had: the paging ends there.
Task<std::optional<NextPage>> addPage(TocPtr toc, QString link, bool isLast)
{
    const QString place = toc->place + "], " + link;
    toc->analysis->info("目录分页[开始]: " + place);
    SourcePage page;
    try {
        page = co_await SourceAnalysis::getUrlStringData(toc->analysis, {.url = link, .baseUrl = toc->book->bookUrl});
    } catch (...) {
        toc->analysis->cancel.throwIfCancelled();
        toc->analysis->warn("目录分页[失败]: " + place + ", " + currentErrorText());
        if (!toc->onChapters)
            co_return std::nullopt;
        // Who is told the chapters page by page has the others, and can tell whether any are missing. Many sites link from their
        // last page to one that doesn't exist.
        if (!isLast || !toc->hasEnd() || !SourceAnalysis::isNotFound())
            throw;
        co_return NextPage();
    }
    if (!toc->pages.addAnswer(link, page.answered))
        co_return NextPage();
    const ParsedToc parsed = co_await parsePage(toc, page);
    const bool isNew = toc->add(parsed);
    toc->analysis->info("目录分页[解析]: " + place + ", 共" + QString::number(parsed.chapters.size()) + "章");
    co_return NextPage {isNew, parsed.nextLinks};
}

// The first page links either to all others, or to the next one, which links on.
Task<> followPages(TocPtr toc, QStringList links)
{
    const bool isList = links.size() > 1;
    int count = 0, repeated = 0;
    while (!links.isEmpty()) {
        const QString link = links.takeFirst();
        if (!toc->pages.add(link))
            continue;
        const auto next = co_await addPage(toc, link, links.isEmpty());
        if (!next || toc->debug || toc->chapters.size() >= kMostChapters)
            co_return;
        if (isList)
            continue;
        // Some sites show a page twice before they go on, others show their last one for ever.
        repeated = next->isNew ? 0 : repeated + 1;
        if (repeated > 1 || ++count == kMaxPages)
            co_return;
        links = next->links;
    }
}

}

Task<QList<ChapterPtr>> steps::getChapters(
    AnalysisPtr analysis, BookPtr book, std::optional<SourcePage> page, bool debug, SourceAnalyze::OnChapters onChapters)
{
    const auto toc = std::make_shared<Toc>(
        Toc {analysis, book, debug, std::move(onChapters), "[" + analysis->source->bookSourceName + "|" + book->name});
    SourcePage bookPage = page.value_or(SourcePage());
    if (bookPage.address.isEmpty())
        bookPage.address = book->bookUrl;
    SourcePage first = bookPage;
    bool fetched = false;
    toc->pages.add(book->bookUrl);
    toc->pages.addAnswer(book->bookUrl, bookPage.answered);
    std::exception_ptr failure;
    if (leadsToPage(book->tocUrl)) {
        const QString place = toc->place + "], " + book->tocUrl;
        const QString link = NetworkUtils::getAbsoluteURL(book->bookUrl, book->tocUrl, false);
        toc->pages.add(link);
        analysis->info("目录首页[开始]: " + place);
        try {
            first = co_await SourceAnalysis::getUrlStringData(analysis, {.url = book->tocUrl, .baseUrl = book->bookUrl});
            toc->pages.addAnswer(link, first.answered);
            fetched = true;
        } catch (...) {
            analysis->cancel.throwIfCancelled();
            failure = std::current_exception();
            analysis->updateWeight(-3);
            analysis->warn("目录首页[失败]: " + place + ", " + currentErrorText());
        }
    }

    analysis->begin(u"目录获取"_qs, book->bookUrl, book);
    ParsedToc parsed = co_await parsePage(toc, first);
    if (parsed.chapters.isEmpty() && fetched && first.text != bookPage.text) {
        first = bookPage;
        parsed = co_await parsePage(toc, first);
    }
    toc->add(parsed);
    analysis->info("目录首页[解析]: " + toc->place + "], 共" + QString::number(toc->chapters.size()) + "章");

    co_await followPages(toc, parsed.nextLinks);
    analysis->cancel.throwIfCancelled();
    if (toc->chapters.isEmpty()) {
        analysis->warn("目录获取[失败]: " + toc->place + "], 目录为空");
        analysis->updateWeight(-3);
    } else {
        analysis->info("目录获取[成功]: " + toc->place + "], 共" + QString::number(toc->chapters.size()) + "章");
    }
    // The book's own page may list the newest ones only.
    if (failure && toc->onChapters)
        std::rethrow_exception(failure);
    co_return toc->chapters;
}

}
