// One analysis of a book source from beginning to end. It keeps its own page, addresses, rule data, mode, engine and
// token, so that several of one source don't touch each other; only their evaluations take turns.
#pragma once

#include "base/ana_log_level.h"
#include "base/fault_notes.h"
#include "model/book_source.h"
#include "rules/analyze_rule.h"
#include "rules/analyze_url.h"
#include "rules/record_scratch.h"
#include "rules/rule_limits.h"
#include "rules/source_analyze.h"
#include "rules/source_pool.h"

#include <QElapsedTimer>

namespace reader {

class SourceAnalysis;
using AnalysisPtr = std::shared_ptr<SourceAnalysis>;

class SourceAnalysis {
public:
    SourceAnalysis(BookSourcePtr source, std::shared_ptr<AnalyzeRule> rule, std::optional<CancelToken> cancel);

    // The source's evaluator, made on first use. It works on a copy of the record that jobs may read and write.
    static const std::shared_ptr<AnalyzeRule>& keptRule(BookSource& source);
    // Another evaluator on the same copy.
    static std::shared_ptr<AnalyzeRule> newRule(BookSource& source);

    const BookSourcePtr source;
    const CancelToken cancel;
    // Why the site can't be reached.
    QString problem;
    // Begins a stage, named as the log names it: where relative links start from, and whose variables rules read and write.
    void begin(const QString& stage, const QString& baseUrl, const BookPtr& book);
    void begin(const QString& stage, const QString& baseUrl, const ChapterPtr& chapter);
    void begin(const QString& stage, const QString& baseUrl);

    // Runs on the pool with this analysis's state in the evaluator. For jobs that read a page, with the length of its text.
    template <typename Job>
    static Task<std::invoke_result_t<Job, AnalyzeRule&>> evaluate(AnalysisPtr analysis, Job job, qsizetype pageLength = 0);

    struct Request {
        QString url;
        std::optional<QString> baseUrl = {};
        TextMap headerMapF = {};
        std::optional<QString> key = {};
        std::optional<qint64> page = {};
    };
    static Task<SourcePage> getUrlStringData(AnalysisPtr analysis, Request request);
    static Task<QByteArray> getUrlRawData(AnalysisPtr analysis, Request request, AnalyzeUrl::ResponseType responseType);
    // Whether the site has no such page. Call it inside a catch block.
    static bool isNotFound();

    bool isLogged() const { return bool(source->log); }
    void info(const QString& message, const std::optional<QString>& detail = {}) const;
    void warn(const QString& message) const;

    // Marks how well the source works, unless the user pinned it.
    void updateWeight(qint64 weight);
    void setRespondTime(qint64 time);
    void resetWeight();
    // A cancelled run says nothing about its source.
    void undoMarks();
    // Runs a whole analysis: says which stage's rules failed, and gives the marks back when it is cancelled.
    template <typename T> static Task<T> run(AnalysisPtr analysis, Task<T> task);

private:
    // The evaluator is this analysis's for as long as this lives.
    class Loan {
    public:
        Loan(SourceAnalysis& analysis, const BookSourceFields& fields, const RecordScratch& scratch, qsizetype pageLength);
        ~Loan();

    private:
        SourceAnalysis& m_analysis;
        const qsizetype m_pageLength;
    };

    static Task<AnalyzeUrl> analyzeUrl(AnalysisPtr analysis, Request request);
    BookSource& worker() const { return static_cast<BookSource&>(*m_rule->source()); }

    const std::shared_ptr<AnalyzeRule> m_rule;
    std::shared_ptr<JsEngine> m_engine;
    QString m_stage;
    // What went wrong in the last evaluation, which went on all the same.
    QStringList m_faults;
    // Rules work on a copy of the record, which gets what they changed.
    RuleState m_state;
    std::shared_ptr<RuleDataInterface> m_record;

    // The values before this run, and those that it set last.
    struct Mark {
        qint64 before;
        qint64 set;
    };
    std::optional<Mark> m_weight;
    std::optional<Mark> m_respondTime;
};

template <typename T> Task<T> SourceAnalysis::run(AnalysisPtr analysis, Task<T> task)
{
    try {
        co_return co_await task;
    } catch (...) {
        if (!analysis->cancel.isCancelled()) {
            analysis->warn(analysis->m_stage + "[失败]: [" + analysis->source->bookSourceName + "], " + currentErrorText());
            throw;
        }
    }
    analysis->undoMarks();
    throw CancelledError();
}

template <typename Job>
Task<std::invoke_result_t<Job, AnalyzeRule&>> SourceAnalysis::evaluate(AnalysisPtr analysis, Job job, qsizetype pageLength)
{
    const SourceTurn turn(analysis->source->bookSourceUrl);
    co_await turn.begun();
    const PageShare share(pageLength, analysis->cancel);
    co_await share.begun();
    analysis->cancel.throwIfCancelled();

    const RecordScratch source(*analysis->source);
    std::optional<RecordScratch> data;
    if (analysis->m_record)
        data.emplace(*analysis->m_state.ruleData);
    // This frame keeps the analysis: it must not end on the pool.
    auto work = [self = analysis.get(), fields = BookSourceFields(*analysis->source), source, job = std::move(job),
                    pageLength]() mutable {
        const Loan loan(*self, fields, source, pageLength);
        const RuleLimits limits;
        const FaultNotes notes;
        auto result = job(*self->m_rule);
        self->m_faults = notes.texts();
        return result;
    };
    auto result = co_await runOnPool(std::move(work), &sourcePool());

    for (const QString& fault : std::exchange(analysis->m_faults, {}))
        analysis->warn("规则[错误]: [" + analysis->source->bookSourceName + "], " + fault);
    source.writeChanges(analysis->worker(), *analysis->source);
    if (data)
        data->writeChanges(*analysis->m_state.ruleData, *analysis->m_record);
    co_return result;
}

// The steps that longer runs are made of; each belongs to the analysis that it is given.
namespace steps {

Task<bool> testSpeed(AnalysisPtr analysis);
Task<QList<BookPtr>> searchBooks(AnalysisPtr analysis, QString keyword, qint64 page, bool debug);
Task<QList<BookPtr>> getDiscoveryBooks(AnalysisPtr analysis, DiscoveryChildPtr child, bool debug, qint64 page);
Task<std::optional<SourcePage>> getBookInfo(AnalysisPtr analysis, BookPtr book);
Task<QList<ChapterPtr>> getChapters(
    AnalysisPtr analysis, BookPtr book, std::optional<SourcePage> bookPage, bool debug, SourceAnalyze::OnChapters onChapters);
Task<QString> getChapterContent(AnalysisPtr analysis, ChapterPtr chapter, QStringList chapterUrls, bool debug);

}

}
