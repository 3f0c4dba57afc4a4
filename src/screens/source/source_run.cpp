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
    for (const CancelToken& cancel : open)
        cancel.cancel();
}

QStringList SourceRun::newOf(QStringList urls) const
{
    urls.removeIf([this](const QString& url) { return m_open.contains(url); });
    return urls;
}

QStringList SourceRun::add(const QStringList& urls)
{
    QStringList added;
    for (const QString& url : urls) {
        if (m_open.contains(url))
            continue;
        added += url;
        const CancelToken cancel;
        m_open.insert(url, cancel);
        m_queue.submit([=, this] { return work(url, cancel); });
    }
    // It rests when all others have left their places.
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
    for (const QString& url : urls)
        m_open.take(url).cancel();
    emit changed();
    if (!m_open.isEmpty())
        return;
    giveBackFreedMemory();
    emit finished();
}

Task<> SourceRun::work(QString url, CancelToken cancel)
{
    bool counts = false;
    try {
        if (!cancel.isCancelled()) {
            const auto result = share(withTimeout(m_job(url, cancel), longest));
            // One that doesn't heed it gives its place back, too.
            const Subscription end = cancel.onCancel([result] { result.resolve(false); });
            counts = co_await result;
        }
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
