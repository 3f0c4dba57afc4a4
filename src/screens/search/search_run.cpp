/*
 * Turns the state of a searcher into tabs, rows and texts for a page. begin() starts the search;
 * from then on each update runs follow(), which rebuilds the tabs, fills m_hits for the one in
 * view and only then tells the page. The user's tab is kept as a range and not as an index,
 * because tabs appear as hits come in and move the others. The texts are worked out from the
 * searcher whenever they are read.
 */
#include "screens/search/search_run.h"

#include "settings/trans.h"

#include <algorithm>

namespace reader {

namespace {
// Tabs that stand for no range of scores.
constexpr Searcher::Range exactHits {100, 100};
constexpr Searcher::Range authorHits {-1, -1};
}

SearchRun::SearchRun() { connect(&m_searcher, &Searcher::updated, this, &SearchRun::follow); }

void SearchRun::begin(const QString& keyword, const SearchChoice& choice, const std::optional<QString>& author)
{
    // Until this is set isRunning() is true, which keeps status() from reporting an overload
    // before the search has begun.
    m_begun = true;
    // The handler outlives this call, so it copies keyword, choice and author. It starts anew only
    // while there are no sources; a change to a source in mid-search doesn't restart it.
    m_sources = Event::bus().on<SourceEvent>([=, this](const SourceEvent&) {
        if (!hasSources())
            m_searcher.start(keyword, choice, author);
    });
    m_searcher.start(keyword, choice, author);
}

QString SearchRun::status() const
{
    // Stopped before the end, but not through toggle().
    if (!isRunning() && !isFinished() && !m_pausedByUser)
        return Trans::tr("search_overloadTips");
    const QString searched
        = Trans::tr("search_searched") + u" %1/%2"_qs.arg(m_searcher.completedCount()).arg(m_searcher.totalCount());
    // Nobody misses them among the hits of others.
    return isFinished() && barredCount() > 0 ? searched + u" · "_qs + barredText().replace(u'\n', u' ') : searched;
}

// They would answer if the user let them into the local network.
qint64 SearchRun::barredCount() const
{
    // The two numbers are counted separately, so the smaller one holds: 5 barred among the pending
    // with 3 unanswered give 3. silence() relies on this to keep its difference from going below
    // zero.
    return std::min<qint64>(m_searcher.unansweredCount(), std::ranges::count_if(m_searcher.pending(), &BookSource::isBarred));
}

QString SearchRun::barredText() const
{
    return Trans::tr("search_barred", {{"n", QString::number(barredCount())}, {"m", QString::number(m_searcher.totalCount())}});
}

QString SearchRun::silence() const
{
    // With 10 unanswered, 4 of them barred, the first line says 6 and the second 4.
    const qint64 barred = barredCount(), unanswered = m_searcher.unansweredCount() - barred;
    QStringList lines;
    if (unanswered > 0)
        lines += Trans::tr(
            "search_unanswered", {{"n", QString::number(unanswered)}, {"m", QString::number(m_searcher.totalCount())}});
    if (barred > 0)
        lines += barredText();
    return lines.join(u'\n');
}

QVariantList SearchRun::tabs() const
{
    QVariantList tabs;
    for (const Tab& tab : m_tabs)
        tabs.append(QVariantMap {{"title", tab.title}, {"count", tab.count}});
    return tabs;
}

int SearchRun::tab() const
{
    // If the chosen range has no tab at the moment, the first one shows. m_chosen stays as it is,
    // so the view returns to that range once its tab is back.
    const auto chosen = std::ranges::find(m_tabs, m_chosen.value_or(exactHits), &Tab::range);
    return chosen == m_tabs.end() ? 0 : int(chosen - m_tabs.begin());
}

void SearchRun::setTab(int tab)
{
    // An unset choice equals no range, so pressing the first tab while it already shows still
    // fixes it as the choice.
    if (tab < 0 || tab >= m_tabs.size() || m_tabs[tab].range == m_chosen)
        return;
    m_chosen = m_tabs[tab].range;
    showHits();
    emit tabsChanged();
}

bool SearchRun::isExact() const { return !m_tabs.isEmpty() && m_tabs[tab()].range == exactHits; }

void SearchRun::toggle()
{
    m_pausedByUser = m_searcher.isLoading();
    if (m_pausedByUser)
        m_searcher.pause();
    else
        m_searcher.resume();
    m_searcher.update(true);
}

void SearchRun::reload()
{
    m_pausedByUser = false;
    m_searcher.reload();
}

void SearchRun::follow()
{
    // The new tabs must be in place before showHits(), which looks up the range in view among
    // them. The old ones serve to send tabsChanged only for a real difference, be it just a count.
    const QList<Tab> old = std::exchange(m_tabs, findTabs());
    showHits();
    if (m_tabs != old)
        emit tabsChanged();
    emit changed();
}

QList<SearchRun::Tab> SearchRun::findTabs() const
{
    QList<Tab> tabs;
    if (const qint64 count = m_searcher.exactBooks().size())
        tabs.append({exactHits, Trans::tr("search_exact"), count});
    if (const qint64 count = Searcher::resultsCount(m_searcher.authorResults()))
        tabs.append({authorHits, Trans::tr("book_author"), count});
    // A range that starts at 60 is titled "60%+", one from 0 to 60 "<60%".
    for (const auto& [range, count] : m_searcher.ranges())
        tabs.append({range, range.start > 0 ? u"%1%+"_qs.arg(range.start) : u"<%1%"_qs.arg(range.end), count});
    return tabs;
}

void SearchRun::showHits()
{
    const Searcher::Range range = m_tabs.isEmpty() ? exactHits : m_tabs[tab()].range;
    if (range == authorHits)
        return m_hits.setGroups(m_searcher.authorResults());
    if (range != exactHits)
        return m_hits.setGroups(m_searcher.rangeResults(range));
    // A copy, so that arrange leaves the searcher's own order alone.
    QList<BookPtr> books = m_searcher.exactBooks();
    if (arrange)
        arrange(books);
    m_hits.setHits(books);
}

}
