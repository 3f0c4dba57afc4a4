/*
 * Runs one page task at a time. The page number moves on only after a page has come, so a retry
 * asks for the failed one again.
 */
#include "ui/lists/paged_load.h"

#include "base/screen.h"

namespace reader {

void PagedLoad::refresh()
{
    m_next = 1;
    begin();
}

void PagedLoad::loadMore()
{
    if (!m_loading && !m_finished && m_failure.isEmpty())
        begin();
}

void PagedLoad::retry()
{
    if (!m_loading)
        begin();
}

void PagedLoad::begin()
{
    // The earlier run ends first, or it could still move m_next on.
    m_run.stop();
    m_loading = true;
    m_finished = false;
    m_failure.clear();
    emit changed();
    m_run = run();
}

PageTask<> PagedLoad::run()
{
    try {
        m_finished = !co_await m_load(m_next);
        ++m_next;
    } catch (...) {
        const auto error = std::current_exception();
        printFailure(m_operation, error);
        m_failure = Screen::shared().reasonOf(error);
    }
    m_loading = false;
    emit changed();
}

}
