#include "screens/source/source_run.h"

#include "base/freed_memory.h"
#include "settings/prefs_network.h"

#include <algorithm>

namespace reader {

using namespace std::chrono_literals;

namespace {

// Sites that send without end, and rules that never do.
constexpr auto longest = 5min;

qsizetype jobsAtOnce() { return std::min<qint64>(PrefsNetwork::concurrency(), 4); }

}

SourceRun::SourceRun(Job job, std::chrono::milliseconds patience) : m_job(std::move(job)), m_patience(patience)
{
    m_concurrency = PrefsNetwork::concurrency.onChange([this] { startNext(); });
}

void SourceRun::stop()
{
    m_waiting.clear();
    const auto running = std::exchange(m_running, {});
    for (const Running& each : running)
        each.cancel.cancel();
}

QStringList SourceRun::newOf(const QStringList& urls) const
{
    QSet<QString> known(m_waiting.begin(), m_waiting.end());
    known.reserve(known.size() + urls.size());
    QStringList added;
    for (const QString& url : urls) {
        if (m_running.contains(url) || known.contains(url))
            continue;
        known.insert(url);
        added.append(url);
    }
    return added;
}

void SourceRun::add(const QStringList& urls)
{
    const QStringList added = newOf(urls);
    m_total += int(added.size());
    m_waiting = QStringList(added.rbegin(), added.rend()) + m_waiting;
    startNext();
    emit changed();
}

void SourceRun::resume()
{
    m_isPaused = false;
    startNext();
}

void SourceRun::withdraw(const QSet<QString>& urls)
{
    m_total -= int(m_waiting.removeIf([&](const QString& url) { return urls.contains(url); }));
    for (const QString& url : urls) {
        const auto running = m_running.constFind(url);
        if (running == m_running.cend())
            continue;
        const CancelToken cancel = running->cancel;
        take(url, cancel);
        --m_total;
        cancel.cancel();
    }
    settle();
}

void SourceRun::startNext()
{
    while (!m_isPaused && !m_waiting.isEmpty() && std::ranges::count_if(m_running, &Running::hasPlace) < jobsAtOnce()) {
        const QString url = m_waiting.takeLast();
        const CancelToken cancel;
        m_running.insert(url, {cancel});
        start(work(url, cancel), QStringLiteral("working on a source"));
    }
}

void SourceRun::leavePlace(const QString& url, const CancelToken& cancel)
{
    if (const auto running = m_running.find(url); running != m_running.end() && running->cancel == cancel)
        running->hasPlace = false;
    startNext();
}

PageTask<> SourceRun::work(QString url, CancelToken cancel)
{
    QTimer limit;
    limit.setSingleShot(true);
    limit.callOnTimeout(this, [this, url] { withdraw({url}); });
    limit.start(longest);
    QTimer patience;
    patience.setSingleShot(true);
    patience.callOnTimeout(this, [this, url, cancel] { leavePlace(url, cancel); });
    patience.start(m_patience);
    // Jobs that end at once would pile up on the stack.
    co_await roundRobin();
    bool counts = false;
    try {
        counts = co_await m_job(url, cancel);
    } catch (...) {
        printFailure(url, std::current_exception());
    }
    if (!take(url, cancel))
        co_return;
    m_done += counts;
    m_total -= !counts;
    if (counts)
        m_finished.insert(url);
    settle();
}

bool SourceRun::take(const QString& url, const CancelToken& cancel)
{
    const auto running = m_running.constFind(url);
    if (running == m_running.cend() || !(running->cancel == cancel))
        return false;
    m_running.erase(running);
    return true;
}

void SourceRun::settle()
{
    startNext();
    emit changed();
    if (!m_running.isEmpty() || !m_waiting.isEmpty())
        return;
    giveBackFreedMemory();
    emit finished();
}

}
