// The text of a chapter, over any number of pages.
#include "base/html.h"
#include "base/network_utils.h"
#include "base/reg_exps.h"
#include "base/rule_text.h"
#include "rules/source_analysis.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// A chapter in more pages than this is a site that leads in circles.
constexpr int kMaxPages = 10;
// A whole novel. A list of pages could fill the memory.
constexpr qsizetype kMostText = 32 << 20;

struct ParsedContent {
    QString text;
    QStringList nextLinks;
    qint64 time = 0;
};

// Sites cut a chapter where a page is full: mostly between two paragraphs, but not always.
bool endsWithinSentence(const QString& text)
{
    static const Regex end(u"[。！？…—～”’」』）】!?.~\"')\\]](?:\\s|&nbsp;|<[^<>]*>)*$"_qs);
    return !end.hasMatch(text.right(200));
}

// One run over the pages of a chapter.
struct Content {
    AnalysisPtr analysis;
    ChapterPtr chapter;
    QSet<QString> otherChapters;
    QString place;
    ReadPages pages = {};
    int pageCount = 1;
    // The number of the last page: later ones don't count back.
    int sequence = 0;
    // Null when the site didn't give it.
    QString text = u""_qs;

    // False for what is no chapter.
    bool add(const QString& more)
    {
        const bool isNovel = analysis->source->bookSourceType == 0;
        if (!text.isEmpty() && !more.isEmpty() && !(isNovel && endsWithinSentence(text)))
            text += u'\n';
        text += more;
        if (text.size() <= kMostText)
            return true;
        analysis->warn("章节内容[失败]: " + place + ", 内容过长");
        text.clear();
        return false;
    }
};
using ContentPtr = std::shared_ptr<Content>;

Task<ParsedContent> parsePage(AnalysisPtr analysis, SourcePage page, bool isFirst)
{
    if (page.text.isEmpty())
        co_return ParsedContent();
    const BookSourcePtr source = analysis->source;
    const auto job = [page, isFirst, rules = source->ruleContent, unescape = source->bookSourceType == 0](AnalyzeRule& rule) {
        ParsedContent parsed;
        QElapsedTimer timer;
        timer.start();
        rule.state.isRegex = false;
        rule.setContent(page.text);
        parsed.text = rule.getString(rules.content, page.text, false, unescape);
        parsed.time = timer.elapsed();
        // The first page may link to all others. From then on only the next one counts.
        const QStringList links = rule.getStringList(rules.nextContentUrl);
        parsed.nextLinks = distinctLinks(page.address, isFirst ? links : links.mid(0, 1));
        return parsed;
    };
    const ParsedContent parsed = co_await SourceAnalysis::evaluate(analysis, job, page.text.size());
    analysis->info(u"内容单页[解析][%1]: [%2]: 共%3字"_qs.arg(parsed.time).arg(source->bookSourceName).arg(parsed.text.size()),
        parsed.text.size() < 50 ? parsed.text : QStringLiteral(""));
    co_return parsed;
}

// What is there besides scripts, pictures included: adverts name files, too.
qsizetype ownLength(const QString& text)
{
    static const Regex markup(u"<script[\\w\\W]*?</script>|<(?!img\\b)[^>]+>"_qs, Regex::IgnoreCase);
    return markup.replace(text, QString()).simplified().size();
}

// Words have hardly any of its signs, also where a call writes them into the page.
bool isProgramCode(const QString& text)
{
    const QString beginning = unescapeHtml(RegExps::htmlTag().replace(text.left(20'000), QString()));
    const auto signs = std::ranges::count_if(beginning, [](QChar c) { return QStringView(u"{}()[];=&|+*/\\_$<>").contains(c); });
    return signs * 50 >= beginning.size();
}

// Some sites keep the text in a script file that the page names. Beside it a novel's first page may have a notice, which can't be
// told from a short chapter with an advert's file.
Task<QString> checkAndGetScriptData(AnalysisPtr analysis, QString text, QString bookUrl, QString pageUrl, bool isFirst)
{
    constexpr qsizetype kLongestNotice = 200;
    static const Regex script(u"<script(.*?)</script>"_qs, Regex::DotAll);
    static const Regex address(u"src=\"(.*?)\""_qs);
    const auto element = text.contains(u"<script") ? script.match(text) : std::nullopt;
    const auto src = element ? address.match(element->text(1)) : std::nullopt;
    const bool mayHaveNotice = isFirst && analysis->source->bookSourceType == 0;
    const qsizetype own = ownLength(text);
    if (!src || own > (mayHaveNotice ? kLongestNotice : 0))
        co_return text;
    const QString book = NetworkUtils::getAbsoluteURL(analysis->source->bookSourceUrl, bookUrl);
    TextMap headers;
    headers[QStringLiteral("Referer")] = NetworkUtils::getAbsoluteURL(book, pageUrl);
    try {
        const SourcePage data = co_await SourceAnalysis::getUrlStringData(
            analysis, {.url = src->text(1), .baseUrl = bookUrl, .headerMapF = headers});
        co_return own > 0 && isProgramCode(data.text) ? text : data.text;
    } catch (...) {
        analysis->cancel.throwIfCancelled();
        if (own == 0)
            throw;
    }
    co_return text;
}

// The page's links to those that follow, or none where the chapter ends.
Task<std::optional<QStringList>> addPage(ContentPtr content, QString link, QString shown)
{
    const AnalysisPtr analysis = content->analysis;
    analysis->info("章节分页[开始]: " + content->place + shown);
    SourcePage page;
    try {
        page = co_await SourceAnalysis::getUrlStringData(analysis, {.url = link, .baseUrl = content->chapter->bookUrl});
    } catch (...) {
        analysis->cancel.throwIfCancelled();
        analysis->warn("章节分页[失败]: " + content->place + shown + ", " + currentErrorText());
        // Half a chapter would be kept as the whole one.
        if (!SourceAnalysis::isNotFound())
            content->text.clear();
        co_return std::nullopt;
    }
    // Behind the last page some sites lead on to the next chapter, or back to the first page.
    if (content->otherChapters.contains(comparableLink(page.answered)))
        co_return std::nullopt;
    if (!content->pages.addAnswer(link, page.answered))
        co_return QStringList();
    const ParsedContent parsed = co_await parsePage(analysis, page, false);
    const QString text = co_await checkAndGetScriptData(analysis, parsed.text, content->chapter->bookUrl, link, false);
    co_return content->add(text) ? std::optional(parsed.nextLinks) : std::nullopt;
}

Task<> followPages(ContentPtr content, QStringList links)
{
    const bool isList = links.size() > 1;
    while (!links.isEmpty() && (isList || content->pageCount < kMaxPages)) {
        const QString next = links.takeFirst();
        if (content->otherChapters.contains(comparableLink(next)))
            co_return;
        // A list of all pages names the first one too.
        if (!content->pages.add(next))
            continue;
        const int sequence = StringExtensions::getSequenceNumber(next);
        if (!isList)
            qInfo().noquote() << "nextUrl:" << next + ", seqNum:" << QString::number(content->sequence) + ", nextSeqNum:"
                              << sequence;
        if (sequence < content->sequence)
            co_return;
        const auto following
            = co_await addPage(content, next, isList ? ", " + content->chapter->title + ", " + next : ", " + next);
        if (!following)
            co_return;
        ++content->pageCount;
        content->sequence = sequence;
        if (!isList)
            links = *following;
    }
}

}

Task<QString> steps::getChapterContent(AnalysisPtr analysis, ChapterPtr chapter, QStringList chapterUrls, bool debug)
{
    const BookSourcePtr source = analysis->source;
    const auto content = std::make_shared<Content>(
        Content {analysis, chapter, {}, "[" + source->bookSourceName + "|" + chapter->bookName + "|" + chapter->title + "]"});
    const QString place = content->place + ", " + chapter->url;
    analysis->info("章节首页[开始]: " + place);
    SourcePage first;
    try {
        first = co_await SourceAnalysis::getUrlStringData(analysis, {.url = chapter->url, .baseUrl = chapter->bookUrl});
    } catch (...) {
        analysis->cancel.throwIfCancelled();
        analysis->updateWeight(-2);
        analysis->warn("章节首页[失败]: " + place + ", " + currentErrorText());
        // The site may give it later.
        if (!debug && !SourceAnalysis::isNotFound())
            throw;
        co_return QString();
    }

    content->sequence = StringExtensions::getSequenceNumber(chapter->url);
    content->pages.add(chapter->url);
    content->pages.addAnswer(chapter->url, first.answered);
    analysis->begin(u"章节内容"_qs, chapter->url, chapter);
    const ParsedContent parsed = co_await parsePage(analysis, first, true);
    const QString text = co_await checkAndGetScriptData(analysis, parsed.text, chapter->bookUrl, chapter->url, true);

    if (content->add(text) && !debug && !parsed.nextLinks.isEmpty()) {
        content->otherChapters = co_await runOnPool([chapterUrls, own = comparableLink(chapter->url)] {
            QSet<QString> others;
            for (const QString& url : chapterUrls)
                others += comparableLink(url);
            others -= own;
            return others;
        });
        co_await followPages(content, parsed.nextLinks);
    }
    analysis->cancel.throwIfCancelled();

    if (content->text.isEmpty()) {
        analysis->warn("章节内容[失败]: " + content->place + ", 内容为空");
        analysis->updateWeight(-2);
        co_return QString(content->text);
    }
    analysis->info("章节内容[成功]: " + content->place + ", 共" + QString::number(content->text.size()) + "字");
    analysis->updateWeight(source->respondTime >= 1000 ? 2 : 1);
    co_return StringExtensions::removeBr(content->text);
}

}
