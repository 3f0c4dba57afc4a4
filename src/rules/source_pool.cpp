#include "rules/source_pool.h"

#include "base/freed_memory.h"
#include "model/ana_cache.h"

#include <QHash>

#include <list>

namespace reader {

namespace {

// The ends of the turns that were asked for last.
QHash<QString, Deferred<>>& lastTurns()
{
    static QHash<QString, Deferred<>> turns;
    return turns;
}

// The most text of all pages together. A single page may come close to it.
constexpr qsizetype kMostText = 32 << 20;
constexpr qsizetype kSmallText = 512 << 10;

// The length of all pages that are worked on.
qsizetype textInWork = 0;

std::list<PageShare*>& waitingPages()
{
    static std::list<PageShare*> pages;
    return pages;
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
    // Forgets the source when nobody has asked for a turn since.
    const auto last = lastTurns().constFind(m_source);
    if (last != lastTurns().constEnd() && last->isDone())
        lastTurns().erase(last);
}

PageShare::PageShare(qsizetype length, const CancelToken& cancel) : m_length(isSmall(length) ? 0 : std::min(length, kMostText))
{
    if (m_length == 0) {
        m_begun.resolve();
        return;
    }
    waitingPages().push_back(this);
    m_cancelling = cancel.onCancel([begun = m_begun] { post([begun] { begun.resolve(); }); });
    admit();
}

PageShare::~PageShare()
{
    if (m_length == 0)
        return;
    if (m_isIn)
        textInWork -= m_length;
    else
        waitingPages().remove(this);
    admit();
    if (textInWork == 0)
        giveBackFreedMemory();
}

bool PageShare::isSmall(qsizetype length) { return length < kSmallText; }

void PageShare::admit()
{
    auto& waiting = waitingPages();
    while (!waiting.empty() && textInWork + waiting.front()->m_length <= kMostText) {
        PageShare& next = *waiting.front();
        waiting.pop_front();
        textInWork += next.m_length;
        next.m_isIn = true;
        next.m_begun.resolve();
    }
}

}
