#include "screens/source/source_run.h"

#include "base/freed_memory.h"
#include "settings/prefs_network.h"

namespace reader {

using namespace std::chrono_literals;

namespace {

// Sites that send without end, and rules that never do.
constexpr auto longest = 5min;

}

SourceRun::SourceRun(Job job, std::chrono::milliseconds patience)
    : m_job(std::move(job))
    , m_queue(patience, PrefsNetwork::backgroundConcurrency())
{
    m_concurrency = PrefsNetwork::concurrency.onChange([this] { m_queue.setConcurrency(PrefsNetwork::backgroundConcurrency()); });
}

void SourceRun::stop()
{
    m_queue.clear();
    const auto open = std::exchange(m_open, {});
    for (const auto& cancel : open) {
        if (cancel)
            cancel->cancel();
    }
}

QStringList SourceRun::newOf(QStringList urls) const
{
    urls.removeIf([this](const QString& url) { return m_open.contains(url); });
    return urls;
}

QStringList SourceRun::add(const QStringList& urls)
{
    QStringList added;
    m_open.reserve(m_open.size() + urls.size());
    for (const QString& url : urls) {
        if (m_open.contains(url))
            continue;
        added += url;
        m_open.insert(url, std::nullopt);
        m_queue.submit([=, this] { return work(url); });
    }
    // The queue rests when all others have left their places.
    if (!m_isPaused)
        m_queue.start();
    emit changed();
    return added;
}

void SourceRun::pause()
{
    m_isPaused = true;
    m_queue.pause();
}

void SourceRun::resume()
{
    m_isPaused = false;
    m_queue.start();
}

void SourceRun::withdraw(const QSet<QString>& urls)
{
    for (const QString& url : urls) {
        if (const auto cancel = m_open.take(url))
            cancel->cancel();
    }
    emit changed();
    if (!m_open.isEmpty())
        return;
    giveBackFreedMemory();
    emit finished();
}

Task<> SourceRun::work(QString url)
{
    // The source may have been withdrawn, and have come again.
    const auto open = m_open.find(url);
    if (open == m_open.end() || *open)
        co_return;
    const CancelToken cancel = open->emplace();
    // Whoever adds it may still have to prepare for it.
    co_await roundRobin();
    if (cancel.isCancelled())
        co_return;
    bool counts = false;
    try {
        const auto result = share(withTimeout(m_job(url, cancel), longest));
        // A job that doesn't heed the token gives its place back, too.
        const Subscription end = cancel.onCancel([result] { result.resolve(false); });
        counts = co_await result;
    } catch (...) {
        printFailure(url, std::current_exception());
    }
    // Withdrawn, or the run has gone.
    if (cancel.isCancelled())
        co_return;
    m_done += counts;
    if (counts)
        m_finished.insert(url);
    withdraw({url});
}

}
