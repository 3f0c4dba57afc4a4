#include "rules/source_pool.h"

#include "model/ana_cache.h"

#include <QHash>

namespace reader {

namespace {

// The ends of the turns that were asked for last.
QHash<QString, Deferred<>>& lastTurns()
{
    static QHash<QString, Deferred<>> turns;
    return turns;
}

}

QThreadPool& sourcePool()
{
    static QThreadPool& pool = []() -> QThreadPool& {
        // Jobs read it. It opens on this thread: too late for the first job, if that were the first to ask for it.
        AnaCache::instance();
        // Never destroyed: a script that still runs when the program ends must not hold it.
        auto* pool = new QThreadPool;
        // More than sources are searched at once, so that some endless scripts leave room for the others.
        pool->setMaxThreadCount(std::max(32, 2 * QThread::idealThreadCount()));
        pool->setThreadPriority(QThread::LowPriority);
        // Scripts may use 4 MB, patterns and pages the rest.
        pool->setStackSize(16u << 20);
        return *pool;
    }();
    return pool;
}

SourceTurn::SourceTurn(QString source) : m_source(std::move(source))
{
    const auto last = lastTurns().constFind(m_source);
    if (last == lastTurns().constEnd())
        m_before.resolve();
    else
        m_before = *last;
    lastTurns().insert(m_source, m_ended);
}

SourceTurn::~SourceTurn()
{
    m_ended.resolve();
    // Nobody has asked since.
    const auto last = lastTurns().constFind(m_source);
    if (last != lastTurns().constEnd() && last->isDone())
        lastTurns().erase(last);
}

}
