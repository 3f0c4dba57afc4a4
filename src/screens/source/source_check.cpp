/*
 * Tests many sources in one run and turns each result into a verdict: keep, disable or delete.
 * add() asks the user for a choice where needed, begins a run or extends the one there is, and
 * SourceRun then calls check() for each URL. The checks share a State, which holds the choices,
 * the counts and the sources under check, and which outlives the run as long as a check still
 * refers to it. Edits of sources during a run lead to review(), which withdraws the checks that
 * they have outdated.
 */
#include "screens/source/source_check.h"

#include "base/connectivity_manager.h"
#include "base/events.h"
#include "base/logger.h"
#include "base/screen.h"
#include "model/source_ext.h"
#include "rules/source_http.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/navigator.h"

#include <QDebug>

namespace reader {

namespace {

// Every site for novels finds something for it.
const QString keyword = QStringLiteral("都市");

// The subscription is static as well, so the printing goes on for as long as the logger exists.
const std::shared_ptr<Logger>& logger()
{
    static const auto logger = [] {
        auto logger = Logger::create(QStringLiteral("source"));
        static const Subscription printing
            = logger->listen([](const LogRecord& record) { qDebug().noquote() << record.message; });
        return logger;
    }();
    return logger;
}

enum class Finding { unresponsive, invalid, slow, normal, other };

// Weights from -5 to -1 are invalid, so the -4 that check() sets is, too. A weight of 2 is slow
// only if the user wants slow sources disabled, and normal otherwise. Anything else, such as 0, is
// `other`.
Finding findingOf(qint64 weight, bool disablesSlow)
{
    if (weight == -6)
        return Finding::unresponsive;
    if (weight < 0 && weight > -6)
        return Finding::invalid;
    if (weight == 2 && disablesSlow)
        return Finding::slow;
    return weight == 1 || weight == 2 || weight == kPinnedWeight ? Finding::normal : Finding::other;
}

// A failed source that should be deleted is neither deleted nor disabled while offline: the
// verdict then only says removed = false. In the default case discovery is switched on or off by
// whether the test worked, even for `other`.
BookSourceDbm::Verdict verdictOf(Finding finding, bool works, bool deletesFailed, bool isOnline)
{
    switch (finding) {
    case Finding::unresponsive:
    case Finding::invalid:
        // Without a network every source fails.
        if (deletesFailed)
            return {.removed = isOnline};
        return {.enabled = false};
    case Finding::slow:
        return {.enabled = false};
    default:
        return {.enabledExplore = works};
    }
}

// The first four counters exclude each other, and `other` raises none of them, so their sum may be
// below the number of checked sources. The others count the consequences: a slow source raises
// both slow and disabled.
void count(SourceStatistic& statistic, Finding finding, const BookSourceDbm::Verdict& verdict)
{
    statistic.unresponsive += finding == Finding::unresponsive;
    statistic.invalid += finding == Finding::invalid;
    statistic.slow += finding == Finding::slow;
    statistic.normal += finding == Finding::normal;
    statistic.deleted += verdict.removed;
    statistic.disabled += verdict.enabled == false;
    statistic.discovery += verdict.enabledExplore == true;
    statistic.disabledDiscovery += verdict.enabledExplore == false;
}

}

QString SourceStatistic::resultDescription() const
{
    // The sources left enabled are computed: of 10 with 2 disabled and 1 deleted, 7 remain.
    const std::pair<const char*, int> counts[] {{"m", total}, {"o1", unresponsive}, {"o2", invalid}, {"o3", slow},
        {"p1", disabled}, {"p2", disabledDiscovery}, {"p3", deleted}, {"q1", total - disabled - deleted}, {"q2", discovery}};
    Trans::Parameters parameters;
    for (const auto& [name, count] : counts)
        parameters.emplaceBack(name, QString::number(count));
    QStringList parts;
    // If all sources were barred, the total is 0 and only the second part appears. With 8 tested
    // and 2 barred both appear, and the second one speaks of 2 out of 10.
    if (total > 0 || barred == 0)
        parts += Trans::tr(QStringLiteral("source_debugging_result"), parameters);
    if (barred > 0)
        parts += Trans::tr("search_barred", {{"n", QString::number(barred)}, {"m", QString::number(total + barred)}});
    return parts.join(u"\n\n"_qs);
}

QString SourceStatistic::progressDescription() const
{
    const auto part = [](const QString& name, auto value) {
        return Trans::tr(u"source_debugging_statistic_"_qs + name) + u": %1"_qs.arg(value);
    };
    const QStringList parts {part("progress", u"%1/%2"_qs.arg(done).arg(total)), part("normal", normal), part("slow", slow),
        part("invalid", invalid), part("unresponsive", unresponsive), part("discovery", discovery),
        part("disableDiscovery", disabledDiscovery)};
    return parts.join(u' ');
}

SourceCheck::SourceCheck()
{
    // Several edits in quick succession are gathered by the debounce into fewer reviews. Without a
    // run there is nothing to outdate.
    m_edits = Event::bus().on<SourceEvent>([this](const SourceEvent&) {
        if (m_run)
            start(m_reviews.run([this] { return review(); }), QStringLiteral("looking for edited sources"));
    });
}

SourceStatistic SourceCheck::statistic() const
{
    SourceStatistic statistic = m_state ? m_state->statistic : SourceStatistic();
    // The run knows these two numbers; the copy in the state is never updated.
    statistic.done = m_run ? m_run->done() : 0;
    statistic.total = m_run ? m_run->total() : 0;
    return statistic;
}

// An empty list asks nothing and just resumes a paused run.
Task<> SourceCheck::add(QStringList urls)
{
    std::optional<Choice> choice;
    const QStringList added = m_run ? m_run->newOf(urls) : urls;
    // Whoever let a few broken ones be deleted hasn't said so of all others.
    const bool isKnown = isRunning() && !m_state->choice.deletesFailed;
    // The question comes up if there is no run, if it is paused, or if its choice deletes failed
    // sources, but only when there is something new to test.
    if (!isKnown && !added.isEmpty()) {
        const QPointer self(this);
        choice = co_await ask(added.size());
        if (!choice || !self)
            co_return;
    }
    // Looked at after the question, as the run may have ended, or another one begun, while the
    // dialog was open.
    const bool begins = !m_run && choice;
    if (begins)
        begin(*choice);
    if (!m_run)
        co_return;
    // New sources get the answer just given, or else the choice that the run began with.
    for (const QString& url : m_run->add(urls))
        m_state->choices.insert(url, choice.value_or(m_state->choice));
    resume();
    if (!urls.isEmpty())
        Screen::shared().toast(Trans::tr(begins ? "source_debugging_start" : "source_debugging_queue"));
}

QStringList SourceCheck::untested(const QStringList& urls) const
{
    QStringList others = m_run ? m_run->newOf(urls) : urls;
    others.removeIf([this](const QString& url) { return m_run && m_run->hasDone(url); });
    return others;
}

Task<std::optional<SourceCheck::Choice>> SourceCheck::ask(qsizetype count)
{
    const QString message = Trans::tr("source_debugging_selection", {{"m", QString::number(count)}});
    const QVariant answer = co_await Navigator::shared().show(
        Route::Dialog, {QStringLiteral("Screens/SourceCheckDialog.qml"), {{"message", message}}});
    const QVariantList choices = answer.toList();
    // The dialog answers with two numbers, first for deleting failed sources, then for disabling
    // slow ones; 1 means yes. Any other answer, such as that of a dismissed dialog, is no choice.
    if (choices.size() != 2)
        co_return std::nullopt;
    co_return Choice {choices[0].toInt() == 1, choices[1].toInt() == 1};
}

void SourceCheck::begin(const Choice& choice)
{
    m_state = std::make_shared<State>(State {choice, {}, {}, {}});
    // The check gets the state itself, not by way of m_state, so one that ends late can't write
    // into the next run's counts.
    m_run = std::make_unique<SourceRun>([self = QPointer(this), state = m_state](const QString& url, const CancelToken& cancel) {
        return check(self, state, url, cancel);
    });
    connect(m_run.get(), &SourceRun::changed, this, &SourceCheck::changed);
    connect(m_run.get(), &SourceRun::finished, this, [this] {
        // Has to precede end(), which drops the state and the run that the report is made from.
        const QString report = statistic().resultDescription();
        end();
        const Question question {Trans::tr("common_prompt"), report, {{Trans::tr("common_iSee")}}};
        start(Screen::shared().ask(question), QStringLiteral("reporting a mass test"));
    });
}

void SourceCheck::end()
{
    // The run may be what calls.
    m_run.release()->deleteLater();
    m_state.reset();
    emit changed();
}

void SourceCheck::pause()
{
    if (!m_run)
        return;
    m_run->pause();
    emit changed();
}

void SourceCheck::resume()
{
    if (!m_run)
        return;
    m_run->resume();
    emit changed();
}

void SourceCheck::terminate()
{
    if (!m_run)
        return;
    // Otherwise a signal that stop() emits could bring up the report and call end() a second time.
    m_run->disconnect(this);
    m_run->stop();
    end();
}

void SourceCheck::withdraw(const QStringList& urls)
{
    if (m_run)
        m_run->withdraw({urls.begin(), urls.end()});
}

// Gives true only if the source was judged and counted. A source that is gone, cancelled or barred
// gives false.
Task<bool> SourceCheck::check(QPointer<SourceCheck> self, std::shared_ptr<State> state, QString url, CancelToken cancel)
{
    const BookSourcePtr source = co_await Dbm::bookSource().get(url);
    if (!source || cancel.isCancelled())
        co_return false;
    // A copy of its own, which stores nothing: what the check finds out may be withdrawn.
    BookSourceFields found = *source;
    // Kept as it was read, so that review() can have it compared with what is stored by then.
    state->checked.insert(url, found);
    source->cancelToken = cancel;
    source->updateWeight = [](const BookSourceFields&) { };
    bool works = false;
    try {
        works = co_await SourceHttp::debugSource(source, keyword, logger());
    } catch (...) {
        if (!cancel.isCancelled()) {
            qWarning().noquote() << "detectSource error" << currentErrorText();
            // The source's rules can't be read at all.
            if (source->weight == 0)
                source->weight = -4;
        }
    }
    // Comes before the test for cancellation, so that a cancelled check doesn't linger among those
    // under check.
    state->checked.remove(url);
    if (cancel.isCancelled())
        co_return false;
    if (source->isBarred) {
        ++state->statistic.barred;
        co_return false;
    }

    // Only the measurements go into the copy that was read; other changes that the test made to
    // the source are dropped.
    found.weight = source->weight;
    found.respondTime = source->respondTime;
    const Choice choice = state->choices.value(url);
    const bool isOnline = ConnectivityManager::instance().isOnline();
    // Holds copies of the choice, the result and the network state, so both uses below decide by
    // the same facts. The second one goes by the weight that endCheck() returned.
    const auto judge
        = [=](qint64 weight) { return verdictOf(findingOf(weight, choice.disablesSlow), works, choice.deletesFailed, isOnline); };
    const auto weight = co_await Dbm::bookSource().endCheck(found, judge);
    if (!weight)
        co_return false;
    const BookSourceDbm::Verdict verdict = judge(*weight);
    count(state->statistic, findingOf(*weight, choice.disablesSlow), verdict);
    if (verdict.removed && self)
        emit self->removed(url);
    co_return true;
}

Task<> SourceCheck::review()
{
    const auto state = m_state;
    if (!state || state->checked.isEmpty())
        co_return;
    const QPointer self(this);
    QStringList urls = co_await Dbm::bookSource().getOutdated(state->checked.values());
    // Some checks may have ended meanwhile.
    urls.removeIf([&](const QString& url) { return !state->checked.contains(url); });
    // During the query the run may have ended and another begun, whose checks must not be
    // withdrawn for the old one's sake.
    if (self && state == m_state)
        withdraw(urls);
}

}
