/*
 * Starts the runs that read a book source's site. Each gets a fresh SourceAnalysis, made from the
 * source, an evaluator that may be none, and a cancel token. A step from `steps` then does the
 * work on it, and its task goes through SourceAnalysis::run, which deals with errors and
 * cancelling. Only the speed test, whose step is here too, goes without run(). Weight and response
 * time are kept on the source itself, so they outlast the analysis that set them.
 */
#include "rules/source_analyze.h"

#include "base/screen.h"
#include "model/source_ext.h"
#include "rules/source_analysis.h"

namespace reader {

namespace {

std::optional<CancelToken> tokenOf(const BaseSource& record, const BookSourcePtr& source)
{
    // Both may be none; the analysis takes that too.
    return record.cancelToken ? record.cancelToken : source->cancelToken;
}

}

Task<bool> steps::testSpeed(AnalysisPtr analysis)
{
    const BookSourcePtr source = analysis->source;
    const QString name = "[" + source->bookSourceName + "]";
    analysis->info("测试连接[开始]: " + name);
    HttpRequest request;
    request.url = source->bookSourceUrl;
    // HEAD asks for the headers alone, so the measured time doesn't grow with the size of the
    // page.
    request.method = QStringLiteral("HEAD");
    request.connectTimeout = std::chrono::seconds(30);
    request.cancel = analysis->cancel;
    request.mayBeLocal = [hosts = SourceHosts(source.get())](const LocalServer& server) { return hosts.mayReach(server); };

    QElapsedTimer timer;
    timer.start();
    // Stays none when the site counts as there, even if the request threw: after a certificate
    // error the elapsed time is marked and the test succeeds.
    std::optional<QString> problem;
    try {
        co_await http::send(std::move(request));
    } catch (const HttpError& error) {
        // A site with a bad certificate or endless redirects is there. So is one in the local network.
        const bool isThere = error.kind == HttpErrorKind::badCertificate || error.kind == HttpErrorKind::unknown
            || error.kind == HttpErrorKind::localNetwork;
        if (!isThere) {
            // The log gets the error's own message, the analysis the reason as Screen words it.
            problem = error.message();
            analysis->problem = Screen::shared().reasonOf(std::current_exception());
        }
    } catch (...) {
        problem = analysis->problem = currentErrorText();
    }
    // Must come before the marks: a cancelled request may have ended in a catch block above and
    // would pass for a dead site.
    if (analysis->cancel.isCancelled())
        co_return false;
    analysis->setRespondTime(problem ? kUnreachableTime : timer.elapsed());
    if (!problem) {
        analysis->info(u"测试连接[成功]: %1, 响应时间: %2ms"_qs.arg(name).arg(source->respondTime));
        co_return true;
    }
    // Lower than the -4 for a details page that can't be fetched: here the whole site failed.
    analysis->updateWeight(-6);
    analysis->warn("测试连接[失败]: " + name + ", " + *problem);
    co_return false;
}

std::shared_ptr<AnalyzeRule> SourceAnalyze::analyzeRule(const BookSourcePtr& source) { return SourceAnalysis::keptRule(*source); }

Task<QList<BookPtr>> SourceAnalyze::ana_searchBooks(
    BookSourcePtr source, QString keyword, qint64 page, std::shared_ptr<AnalyzeRule> rule, bool debug)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, source->cancelToken);
    // The step and run() hold the same analysis, so the stage that the step names in begin() is
    // the one in run()'s warning.
    return SourceAnalysis::run(analysis, steps::searchBooks(analysis, keyword, page, debug));
}

Task<QList<BookPtr>> SourceAnalyze::ana_getDiscoveryBooks(
    BookSourcePtr source, DiscoveryChildPtr child, std::shared_ptr<AnalyzeRule> rule, bool debug, qint64 page)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, source->cancelToken);
    return SourceAnalysis::run(analysis, steps::getDiscoveryBooks(analysis, child, debug, page));
}

Task<std::optional<SourcePage>> SourceAnalyze::ana_getBookInfo(
    BookSourcePtr source, BookPtr book, std::shared_ptr<AnalyzeRule> rule)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, tokenOf(*book, source));
    return SourceAnalysis::run(analysis, steps::getBookInfo(analysis, book));
}

Task<QList<ChapterPtr>> SourceAnalyze::ana_getChapters(BookSourcePtr source, BookPtr book, std::optional<SourcePage> bookPage,
    std::shared_ptr<AnalyzeRule> rule, bool debug, OnChapters onChapters)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, tokenOf(*book, source));
    return SourceAnalysis::run(analysis, steps::getChapters(analysis, book, std::move(bookPage), debug, std::move(onChapters)));
}

Task<QString> SourceAnalyze::ana_getChapterContent(
    BookSourcePtr source, ChapterPtr chapter, QStringList chapterUrls, std::shared_ptr<AnalyzeRule> rule, bool debug)
{
    const auto analysis = std::make_shared<SourceAnalysis>(source, rule, tokenOf(*chapter, source));
    return SourceAnalysis::run(analysis, steps::getChapterContent(analysis, chapter, std::move(chapterUrls), debug));
}

void SourceAnalyze::ana_updateWeight(const BookSourcePtr& source, qint64 value)
{
    // A pinned or barred source keeps its weight. An equal value returns early as well, so the
    // callback below runs only on a change.
    if (source->weight == kPinnedWeight || source->weight == value || source->isBarred)
        return;
    source->weight = value;
    if (source->updateWeight)
        source->updateWeight(*source);
}

Task<bool> SourceAnalyze::ana_testSpeed(BookSourcePtr source)
{
    // The step catches what its request throws and checks the token before it marks anything, so a
    // cancelled test gives false and leaves run() nothing to undo.
    return steps::testSpeed(std::make_shared<SourceAnalysis>(source, nullptr, source->cancelToken));
}

}
