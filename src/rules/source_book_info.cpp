// A book's details, from its own page.
#include "base/network_utils.h"
#include "rules/source_analysis.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// None: the page says nothing, and the book keeps what it has.
struct ParsedInfo {
    std::optional<QString> name;
    std::optional<QString> author;
    std::optional<QString> coverUrl;
    std::optional<QString> intro;
    std::optional<QString> ttsDices;
    std::optional<QString> kind;
    std::optional<QString> latestChapterTitle;
    std::optional<QString> tocUrl;
    std::optional<QString> wordCount;
    qint64 time = 0;
};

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
    rule.setContent(content);

    const auto getRuleValue = [&](const QString& key, bool isUrl = false) -> std::optional<QString> {
        if (key.isEmpty())
            return {};
        QString value = rule.getString(key, content, isUrl);
        if (isUrl && !value.isEmpty())
            value = NetworkUtils::getAbsoluteURL(site, value, false);
        value = StringExtensions::removeBr(value);
        return value.isEmpty() ? std::nullopt : std::optional(value);
    };
    ParsedInfo info;
    info.name = getRuleValue(rules.name);
    info.author = getRuleValue(rules.author);
    info.coverUrl = getRuleValue(rules.coverUrl, true);
    info.intro = getRuleValue(rules.intro);
    info.ttsDices = getRuleValue(rules.ttsDice);
    info.kind = getRuleValue(rules.kind);
    info.latestChapterTitle = getRuleValue(rules.lastChapter);
    info.tocUrl = getRuleValue(rules.tocUrl, true);
    info.wordCount = getRuleValue(rules.wordCount);
    info.time = timer.elapsed();
    return info;
}

void updateBookInfo(Book& book, const ParsedInfo& info)
{
    if (!book.renamed)
        book.name = info.name.value_or(book.name);
    book.author = pureAuthor(info.author.value_or(book.author));
    book.coverUrl = info.coverUrl.value_or(book.coverUrl);
    book.intro = info.intro.value_or(book.intro);
    book.ttsDices = info.ttsDices.value_or(book.ttsDices);
    book.kind = info.kind.value_or(book.kind);
    book.latestChapterTitle = info.latestChapterTitle.value_or(book.latestChapterTitle);
    book.tocUrl = info.tocUrl.value_or(book.tocUrl);
    book.wordCount = pureWordCount(info.wordCount.value_or(book.wordCount));
}

}

Task<std::optional<QString>> steps::getBookInfo(AnalysisPtr analysis, BookPtr book)
{
    const BookSourcePtr source = analysis->source;
    const QString name = source->bookSourceName;
    analysis->info("书籍详情[开始]: [" + name + "]");
    SourcePage page;
    try {
        page = co_await SourceAnalysis::getUrlStringData(analysis, {.url = book->bookUrl});
    } catch (...) {
        analysis->cancel.throwIfCancelled();
        analysis->updateWeight(-4);
        analysis->warn("书籍详情[失败]: [" + name + "], " + currentErrorText());
        co_return std::nullopt;
    }

    analysis->begin(u"书籍详情"_qs, book->bookUrl, book);
    const auto job = [text = page.text, rules = source->ruleBookInfo, site = source->bookSourceUrl](
                         AnalyzeRule& rule) { return parseInfo(rule, text, rules, site); };
    const ParsedInfo info = co_await SourceAnalysis::evaluate(analysis, job);
    updateBookInfo(*book, info);
    if (!book->source)
        book->source = source;
    analysis->info("书籍详情[解析][" + QString::number(info.time) + "]: [" + name + "]");
    analysis->info("书籍详情[成功]: [" + name + "], " + book->toShortString());
    co_return page.text;
}

}
