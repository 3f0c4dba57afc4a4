/*
 * Runs a book source's rules and requests for an analysis and notes how the source fared. An
 * analysis keeps its rule state and script engine itself; a Loan puts both, with the source's
 * fields, into the worker behind m_rule and takes them back when it ends, so that several analyses
 * can take turns with one worker. The request methods build the address with analyzeUrl, send it,
 * log the outcome and throw on failure. Changes of weight and response time leave marks, by which
 * undoMarks can take them back.
 */
#include "rules/source_analysis.h"

#include "base/network_utils.h"
#include "base/rule_text.h"
#include "model/source_ext.h"
#include "rules/source_texts.h"

namespace reader {

namespace {

// Where a page's relative links start from. Within a site that is where its redirects led. Another site's address
// would hide which links are the book's own.
QString addressOf(const QString& requested, const HttpResponse& response)
{
    // A redirect from /1 to /book/1 on the same site gives the latter; one that leads to another
    // site gives the requested address.
    const bool sameSite = UriExt::parseX(requested).origin() == UriExt::parseX(response.finalUrl).origin();
    return sameSite ? response.finalUrl : requested;
}

// Templates have a "#" of their own, in keywords and scripts.
bool isLink(const SourceAnalysis::Request& request)
{
    return !request.key && !request.page && !request.url.contains(u"{{") && !kJsMatcher().hasMatch(request.url);
}

// Gives the answer, and notes whether the request could go where the source sends it.
template <typename T> Task<T> answerFor(BookSourcePtr source, Task<T> answer)
{
    // An HttpError of another kind clears the flag, just as an answer does, while other exceptions
    // leave it as it was. The error reaches the caller in each case.
    try {
        T result = co_await answer;
        source->isBarred = false;
        co_return result;
    } catch (const HttpError& error) {
        source->isBarred = error.kind == HttpErrorKind::localNetwork;
        throw;
    }
}

}

// The later initialisers read `this->source`, because the parameter of the same name has been
// moved from. Without a rule of its own the analysis uses the one kept with the source.
SourceAnalysis::SourceAnalysis(BookSourcePtr source, std::shared_ptr<AnalyzeRule> rule, std::optional<CancelToken> cancel)
    : source(std::move(source))
    , cancel(cancel.value_or(CancelToken()))
    , m_rule(rule ? std::move(rule) : keptRule(*this->source))
    , m_engine(this->source->sourceJsEngine)
{
}

const std::shared_ptr<AnalyzeRule>& SourceAnalysis::keptRule(BookSource& source)
{
    // The rule points to the record beside it, so both live in one Worker. The pointer that is
    // kept names the rule but owns the Worker, which keeps the record alive as long as the rule.
    if (!source.analyzeRule) {
        struct Worker {
            BookSource record;
            AnalyzeRule rule {&record};
        };
        const auto worker = std::make_shared<Worker>();
        source.analyzeRule = std::shared_ptr<AnalyzeRule>(worker, &worker->rule);
    }
    return source.analyzeRule;
}

std::shared_ptr<AnalyzeRule> SourceAnalysis::newRule(BookSource& source)
{
    // A second rule on the record of the kept one. `kept` holds that record alive and must be
    // declared ahead of `rule`, whose initialiser reads it.
    struct Worker {
        std::shared_ptr<AnalyzeRule> kept;
        AnalyzeRule rule {kept->source()};
    };
    const auto worker = std::make_shared<Worker>(keptRule(source));
    return std::shared_ptr<AnalyzeRule>(worker, &worker->rule);
}

// Forgets the previous stage, its record included. The two overloads below therefore call this
// first and set their record afterwards.
void SourceAnalysis::begin(const QString& stage, const QString& baseUrl)
{
    m_stage = stage;
    m_state = {};
    m_state.baseUrl = baseUrl;
    m_record.reset();
}

void SourceAnalysis::begin(const QString& stage, const QString& baseUrl, const BookPtr& book)
{
    begin(stage, baseUrl);
    m_record = book;
    // The rules get a copy as their data, while m_record keeps hold of the original.
    m_state.ruleData = RecordScratch::copyOf<BookFields>(*book);
}

void SourceAnalysis::begin(const QString& stage, const QString& baseUrl, const ChapterPtr& chapter)
{
    begin(stage, baseUrl);
    m_record = chapter;
    m_state.ruleData = RecordScratch::copyOf<ChapterFields>(*chapter);
}

SourceAnalysis::Loan::Loan(
    SourceAnalysis& analysis, const BookSourceFields& fields, const RecordScratch& scratch, qsizetype pageLength)
    : m_analysis(analysis)
    , m_pageLength(pageLength)
{
    // The worker may have served another analysis before, so its source fields are overwritten
    // with those given. The cast assigns that part alone, and the engine is set separately.
    BookSource& worker = analysis.worker();
    static_cast<BookSourceFields&>(worker) = fields;
    scratch.copyTo(worker);
    worker.sourceJsEngine = analysis.m_engine;
    analysis.m_rule->state = std::move(analysis.m_state);
    // Other analyses have used the engine since.
    analysis.m_rule->state.areRecordsBound = false;
}

SourceAnalysis::Loan::~Loan()
{
    // The next page gets its share of the memory.
    if (!PageShare::isSmall(m_pageLength))
        m_analysis.m_rule->setContent({});
    // Both exchanges leave the worker without this analysis's state and engine, and the analysis
    // carries them to its next Loan.
    m_analysis.m_state = std::exchange(m_analysis.m_rule->state, {});
    m_analysis.m_engine = std::exchange(m_analysis.worker().sourceJsEngine, nullptr);
}

Task<AnalyzeUrl> SourceAnalysis::analyzeUrl(AnalysisPtr analysis, Request request)
{
    const QString name = analysis->source->bookSourceName;
    if (request.url.isEmpty()) {
        analysis->warn(u"请求数据[错误]: [%1]: url 为空"_qs.arg(name));
        throw Error(QStringLiteral("url is empty"));
    }
    // The fragment would travel as part of the query.
    if (isLink(request))
        request.url = withoutFragment(request.url);
    const QString site = analysis->source->bookSourceUrl;
    // A relative base is resolved against the source's address; without a base that address serves
    // as one.
    const QString base = NetworkUtils::getAbsoluteURL(site, request.baseUrl.value_or(site));
    auto url = co_await evaluate(analysis, [request, base](AnalyzeRule& rule) {
        return std::make_shared<AnalyzeUrl>(request.url,
            AnalyzeUrl::Arguments {.key = request.key,
                .page = request.page,
                .baseUrl = base,
                .source = rule.source(),
                .isLink = !request.key && !request.page,
                .headerMapF = request.headerMapF});
    });
    // These come from the analysis and its source and not from the evaluated rule, and have to be
    // set before the callers send the request.
    url->cancelToken = analysis->cancel;
    url->mayAsk = analysis->source->isOpen;
    analysis->info("请求数据[开始]: [" + name + "]: url: " + url->urlNoQuery + " , query: " + url->encodedFields
        + " , body: " + url->body.value_or(QStringLiteral("null")));
    co_return std::move(*url);
}

Task<SourcePage> SourceAnalysis::getUrlStringData(AnalysisPtr analysis, Request request)
{
    const AnalyzeUrl url = co_await analyzeUrl(analysis, std::move(request));
    const QString prefix = analysis->source->bookSourceName + "]: url: " + url.urlNoQuery + " , ";
    const StrResponse response = co_await answerFor(analysis->source, url.getStrResponse());
    // A failed request can come back as a response with an errorBody. It becomes an exception
    // here, so a returned SourcePage stands for an answer without one.
    if (response.errorBody) {
        analysis->warn("请求数据[失败]: [" + prefix + response.errorBody->toString());
        throw Error(response.errorBody->toString());
    }
    const QString text = response.body.value_or(QString());
    analysis->info("请求数据[成功]: [" + prefix + "数据长度: " + QString::number(text.size()));
    const bool isGet = url.method == RequestMethod::get;
    // The second field may fall back to the requested address, while the third is the final
    // address as it came. For methods other than GET it is empty.
    co_return SourcePage {text, addressOf(url.url, response.raw), isGet ? response.raw.finalUrl : QString()};
}

Task<QByteArray> SourceAnalysis::getUrlRawData(AnalysisPtr analysis, Request request, AnalyzeUrl::ResponseType responseType)
{
    const AnalyzeUrl url = co_await analyzeUrl(analysis, std::move(request));
    const QString prefix = analysis->source->bookSourceName + "]: url: " + url.urlNoQuery;
    const HttpResponse response = co_await answerFor(analysis->source, url.getResponse(responseType));
    // Just 200 counts as success: 204 or 206 throws as well. The status message becomes the
    // error's text, or a fixed one when it is empty.
    if (response.status != 200) {
        analysis->warn("请求数据[失败]: [" + prefix + " , " + response.statusMessage);
        throw Error(response.statusMessage.isEmpty() ? QStringLiteral("请求失败") : response.statusMessage);
    }
    analysis->info("请求数据[成功]: [" + prefix);
    co_return response.body;
}

// To be called while an exception is being handled: it rethrows that one to look at its type. With
// none in flight, the bare throw would end the program.
bool SourceAnalysis::isNotFound()
{
    try {
        throw;
    } catch (const HttpError& error) {
        return error.response.status == 404;
    } catch (...) {
        return false;
    }
}

void SourceAnalysis::info(const QString& message, const std::optional<QString>& detail) const
{
    if (source->log)
        source->log(AnaLogLevel::INFO, message, detail);
}

void SourceAnalysis::warn(const QString& message) const
{
    if (source->log)
        source->log(AnaLogLevel::WARNING, message, {});
}

// Sets a mark when the stored weight has really changed. The mark keeps the value from before the
// first change: going from 5 to 10 and then to 12 leaves 5 and 12, so undoMarks returns to 5 in
// one step.
void SourceAnalysis::updateWeight(qint64 weight)
{
    const qint64 before = source->weight;
    SourceAnalyze::ana_updateWeight(source, weight);
    if (source->weight != before)
        m_weight = Mark {m_weight ? m_weight->before : before, weight};
}

void SourceAnalysis::resetWeight()
{
    // A pinned weight isn't touched, and so it gets no mark either.
    if (source->weight == kPinnedWeight)
        return;
    m_weight = Mark {m_weight ? m_weight->before : source->weight, 0};
    source->weight = 0;
}

void SourceAnalysis::setRespondTime(qint64 time)
{
    m_respondTime = Mark {m_respondTime ? m_respondTime->before : source->respondTime, time};
    source->respondTime = time;
}

void SourceAnalysis::undoMarks()
{
    // What another run has found out since then stays.
    const auto undo = [](std::optional<Mark>& mark, qint64& value) {
        // Undone while the value is still the one set here: with a mark of 5 and 12, a 12 goes
        // back to 5, but a 20 that was written since stays.
        const bool undone = mark && value == mark->set && value != mark->before;
        if (undone)
            value = mark->before;
        mark.reset();
        return undone;
    };
    // Both calls come ahead of the test, since || would skip the second one after the first
    // succeeded. The source's callback then runs once for both.
    const bool weightUndone = undo(m_weight, source->weight);
    const bool timeUndone = undo(m_respondTime, source->respondTime);
    if ((weightUndone || timeUndone) && source->updateWeight)
        source->updateWeight(*source);
}

}
