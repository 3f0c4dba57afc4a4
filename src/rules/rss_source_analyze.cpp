/*
 * Evaluates the scripts and rules of an RSS source on a thread pool and asks the site with what
 * they give. The entry points, except clHtml, hand jobs to withSource, which waits for the
 * source's turn, runs the job with a copy, and carries the copy's changes and script engine back.
 * Loading a page or an article takes three steps: one job builds an AnalyzeUrl, the coroutine
 * awaits the answer, and a second job parses it. The request sits between the two jobs, so neither
 * a turn nor a pool thread is held while the site answers.
 */
#include "rules/rss_source_analyze.h"

#include "base/network_utils.h"
#include "base/regex.h"
#include "base/rule_text.h"
#include "base/string_ext.h"
#include "rules/analyze_rule.h"
#include "rules/analyze_url.h"
#include "rules/record_scratch.h"
#include "rules/rule_limits.h"
#include "rules/source_pool.h"
#include "script/js_engine.h"

namespace reader {

namespace {

// Looks at the start alone, whereas evalJavaScript also accepts a mark further on, so a text can
// fail this test and still be evaluated.
bool isScript(const QString& text)
{
    return text.startsWith(u"@js:", Qt::CaseInsensitive) || text.startsWith(u"<js>", Qt::CaseInsensitive);
}

// Runs on the pool with a copy of the source, which shares its engine: what one script defines, the next one finds. For jobs
// that read a page, with the length of its text.
template <typename Job>
Task<std::invoke_result_t<Job, RssSource&>> withSource(RssSourcePtr source, Job job, qsizetype pageLength = 0)
{
    // The turn and the share below both last until the coroutine ends, so the copy is made, used
    // and written back within one turn.
    const SourceTurn turn(source->sourceUrl);
    co_await turn.begun();
    const CancelToken cancel = source->cancelToken.value_or(CancelToken());
    const PageShare share(pageLength, cancel);
    co_await share.begun();
    // The job may have been cancelled during the waits above. Jobs that read no page go on
    // regardless.
    if (pageLength > 0)
        cancel.throwIfCancelled();
    const RecordScratch scratch(*source);
    const auto copy = RecordScratch::copyOf<RssSourceFields>(*source);
    // The copy is made of RssSourceFields, so the engine, the token and isOpen are handed over
    // separately.
    copy->sourceJsEngine = source->sourceJsEngine;
    copy->cancelToken = source->cancelToken;
    copy->isOpen = source->isOpen;
    auto work = [copy, job = std::move(job)]() mutable {
        // The limits are thread-local, so they have to be made inside the work, on the thread that
        // runs the rules, and not in the coroutine.
        const RuleLimits limits;
        // A script for the headers runs only in an engine that is there.
        if (isScript(copy->header))
            copy->engine();
        return job(*copy);
    };
    // When the job throws, the lines below are skipped: the source keeps its fields and its engine
    // pointer.
    auto result = co_await runOnPool(std::move(work), &sourcePool());
    source->sourceJsEngine = copy->sourceJsEngine;
    scratch.writeChanges(*copy, *source);
    co_return result;
}

// The value of the script in a text, or none when there is no script or it gives nothing.
std::optional<QString> evalJavaScript(RssSource& source, const QString& text)
{
    if (!text.contains(u"<js>", Qt::CaseInsensitive) && !text.contains(u"@js:", Qt::CaseInsensitive))
        return {};
    QString code;
    // An @js: mark wins over a js tag and takes all the text behind it. With the code 1+1 in a
    // tag, the opening tag is at 0 and the closing one at 7, so 7 - 0 - 4 = 3 characters are taken
    // from 4. A tag that isn't closed gives empty code.
    if (const qsizetype mark = text.indexOf(u"@js:"); mark >= 0) {
        code = text.sliced(mark + 4);
    } else if (const qsizetype start = text.indexOf(u"<js>"); start >= 0) {
        const qsizetype end = text.indexOf(u"</js>", start);
        code = end < 0 ? QString() : text.sliced(start + 4, end - start - 4);
    }
    const Json value = source.evalJS(code);
    // Null becomes none, which lets callers fall back on the text itself with value_or.
    return value.is_null() ? std::nullopt : std::optional(valueText(value));
}

// Reads entries of the form name::address, separated by && or line breaks; a run of separators
// counts as one. News::/news&&Top gives one entry: /news is resolved against the source's address,
// and Top is left out because it has no address.
void addSorts(const QString& text, const QString& sourceUrl, QList<RssSourceAnalyze::Sort>& sorts)
{
    static const Regex separator(u"(&&|\\n)+"_qs);
    for (const QString& item : separator.split(text)) {
        // The first :: divides the item, so the address itself may contain another.
        const qsizetype mark = item.indexOf(u"::");
        if (mark < 0)
            continue;
        const QString name = StringExt::trim(item.first(mark));
        QString url = StringExt::trim(item.sliced(mark + 2));
        if (url.isEmpty())
            continue;
        // An address that begins with a template isn't known until it is filled in, so it can't be
        // resolved yet.
        if (!url.startsWith(u"{{"))
            url = NetworkUtils::getAbsoluteURL(sourceUrl, url, false);
        sorts.emplaceBack(name, url);
    }
}

// When jsLib holds a script it runs first, and its value is dropped: what counts is what it
// defines in the engine that the sortUrl script uses next. A failure in either is logged and adds
// the site itself, and so does a text without usable entries.
QList<RssSourceAnalyze::Sort> sortUrls(RssSource& source)
{
    QList<RssSourceAnalyze::Sort> sorts;
    try {
        if (!source.jsLib.isEmpty())
            evalJavaScript(source, source.jsLib);
        if (!source.sortUrl.isEmpty())
            addSorts(evalJavaScript(source, source.sortUrl).value_or(source.sortUrl), source.sourceUrl, sorts);
    } catch (...) {
        qWarning().noquote() << "getSortUrls:" << currentErrorText();
        sorts.emplaceBack(QString(), source.sourceUrl);
    }
    if (sorts.isEmpty())
        sorts.emplaceBack(QString(), source.sourceUrl);
    return sorts;
}

// Takes the address from sortUrl if there is one and otherwise from the source's own address;
// either may hold a script. The header is evaluated first for what its script leaves in the
// engine, and its value is dropped.
QString singleUrl(RssSource& source)
{
    if (!source.header.isEmpty())
        evalJavaScript(source, source.header);
    if (source.sortUrl.isEmpty())
        return evalJavaScript(source, source.sourceUrl).value_or(source.sourceUrl);
    const auto value = evalJavaScript(source, source.sortUrl);
    // Without this, value_or below would take the script's own text for the address.
    if (!value && isScript(source.sortUrl))
        throw Error(QStringLiteral("the script gives no address"));
    const QString text = value.value_or(source.sortUrl);
    // A name in front is cut off: News::/news gives /news, which isn't resolved against the source
    // here, unlike in addSorts.
    return text.contains(u"::") ? StringExt::trim(text.split(u"::"_qs).value(1)) : text;
}

}

Task<QList<RssSourceAnalyze::Sort>> RssSourceAnalyze::getSortUrls(RssSourcePtr source) { return withSource(source, sortUrls); }

Task<RssPage> RssSourceAnalyze::getArticles(
    QString sortName, QString sortUrl, RssSourcePtr source, std::optional<qint64> page, QString former)
{
    // Collects the variables that this page's scripts put.
    const auto ruleData = std::make_shared<RssSource>();
    // The AnalyzeUrl gets a raw pointer to ruleData. The shared pointer in this coroutine keeps
    // the object alive through the request and the parsing.
    const auto url = co_await withSource(source, [sortUrl, page, ruleData](RssSource& source) {
        return std::make_shared<AnalyzeUrl>(
            sortUrl, AnalyzeUrl::Arguments {.page = page, .source = &source, .isLink = !page, .ruleData = ruleData.get()});
    });
    // The options, too, may count pages.
    const QString request = url->url + u'\n' + url->ruleUrl;
    // A rule that ignores the page number gives the same request for page 2 as for page 1, and the
    // caller gets a page without articles. The request holds at least the line break, so the
    // default empty `former` matches nothing.
    if (request == former)
        co_return RssPage {.request = request};
    // What is no address reaches the rules all the same: scripts may make the articles.
    StrResponse response = StrResponse::fromUrl(url->url, QStringLiteral("-"));
    // The pattern knows no address that ends in Chinese.
    if (NetworkUtils::getBaseUrl(url->url) || AnaRegExps::url().hasMatch(url->url))
        response = co_await url->getStrResponse();
    const auto parse = [response, ruleData, sortName, sortUrl](RssSource& source) {
        return RssParserByRule::parseXML(response.body, response.url(), source, ruleData, sortName, sortUrl);
    };
    // The length of the body decides the share that the job waits for; an absent body counts as 0.
    RssPage found = co_await withSource(source, parse, response.body.value_or(QString()).size());
    found.request = request;
    co_return found;
}

Task<QString> RssSourceAnalyze::getContent(RssArticlePtr article, QString contentRule, RssSourcePtr source)
{
    // The address and the rule work on a copy of the article. Its changes are written back after
    // the last step, so a request or rule that throws leaves the article as it was.
    const RecordScratch scratch(*article);
    const auto copy = RecordScratch::copyOf<RssArticleFields>(*article);
    copy->cancelToken = article->cancelToken;
    const auto url = co_await withSource(source, [copy](RssSource& source) {
        return std::make_shared<AnalyzeUrl>(copy->link,
            AnalyzeUrl::Arguments {.baseUrl = copy->origin, .source = &source, .isLink = true, .ruleData = copy.get()});
    });
    const StrResponse response = co_await url->getStrResponse();
    const auto read = [response, copy, contentRule](RssSource& source) {
        AnalyzeRule rule(&source, copy);
        rule.setContent(response.body.value_or(QString()));
        // The rule gets two addresses: the article's link resolved against its origin, and the one
        // that the answer came from.
        rule.state.baseUrl = NetworkUtils::getAbsoluteURL(copy->origin, copy->link);
        rule.setRedirectUrl(response.url());
        return rule.getString(contentRule);
    };
    const QString content = co_await withSource(source, read, response.body.value_or(QString()).size());
    scratch.writeChanges(*copy, *article);
    co_return content;
}

Task<TextMap> RssSourceAnalyze::getHeaders(RssSourcePtr source)
{
    return withSource(source, [](RssSource& source) { return source.getHeaderMap(); });
}

Task<std::optional<QString>> RssSourceAnalyze::getSingleUrl(RssSourcePtr source)
{
    try {
        co_return co_await withTimeout(withSource(source, singleUrl), std::chrono::seconds(10));
    } catch (...) {
        qWarning().noquote() << "getSingleUrl:" << currentErrorText();
    }
    co_return std::nullopt;
}

Task<bool> RssSourceAnalyze::isFeed(RssSourcePtr source, QString address)
{
    constexpr auto patience = std::chrono::seconds(5);
    const auto analyze = [address](RssSource& source) {
        return std::make_shared<AnalyzeUrl>(address, AnalyzeUrl::Arguments {.source = &source, .isLink = true});
    };
    try {
        const auto url = co_await withTimeout(withSource(source, analyze), patience);
        url->patience = patience;
        // A title that titleOf finds in the answer is what makes it a feed, so an answer without
        // one gives false.
        const HttpResponse start = co_await url->getResponse(AnalyzeUrl::ResponseType::stream);
        co_return RssParserDefault::titleOf(QString::fromUtf8(start.body)).has_value();
    } catch (...) {
        qWarning().noquote() << "isFeed:" << currentErrorText();
    }
    co_return false;
}

// The source's style comes first, even when the HTML brings its own. Without one, HTML that has a
// style tag without attributes stays untouched, and the rest gets a default that keeps images and
// videos within the width.
QString RssSourceAnalyze::clHtml(const RssSourceFields& source, const QString& html)
{
    const QString end = u"\n        "_qs;
    if (!source.style.isEmpty())
        return u"          <style>"_qs + source.style + u"</style>\n          "_qs + html + end;
    if (html.contains(u"<style>"))
        return html;
    return uR"(          <style>
            img{max-width:100% !important; width:auto; height:auto;}
            video{object-fit:fill; max-width:100% !important; width:auto; height:auto;}
            body{word-wrap:break-word; height:auto;max-width: 100%; width:auto;}
          </style>
          )"_qs
        + html + end;
}

}
