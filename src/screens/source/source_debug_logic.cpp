/*
 * Runs one debugging job at a time and passes its log on in batches. Records gather in m_lines,
 * and a single-shot timer emits them as `logged`, a portion at a time. begin() empties the log and
 * blocks further runs until run() has ended, whether the job succeeded or threw.
 */
#include "screens/source/source_debug_logic.h"

#include "base/screen.h"
#include "rules/source_hosts.h"
#include "rules/source_http.h"
#include "screens/discovery/discovery_sources.h"
#include "settings/trans.h"

namespace reader {

SourceDebugLogic::SourceDebugLogic()
{
    m_flush.setSingleShot(true);
    m_flush.setInterval(50);
    m_flush.callOnTimeout([this] {
        // What can be laid out within a frame.
        constexpr qsizetype most = 8000;
        // Cuts behind the first line break from position 8000 on, so no line is split. A shorter
        // text is searched from its last character, the final line break, and goes out whole. Of
        // 20000 characters the rest follows 50 ms later.
        const qsizetype end = m_lines.indexOf('\n', std::min(most, m_lines.size() - 1)) + 1;
        const QString lines = m_lines.first(end);
        m_lines.remove(0, end);
        if (!m_lines.isEmpty())
            m_flush.start();
        emit logged(lines);
    });
}

void SourceDebugLogic::onInit()
{
    if (const auto source = argument<BookSourcePtr>(); source && *source)
        m_source = (*source)->copyWith();
    // Set in any case, even for the empty source used without an argument, since onClose()
    // dereferences it.
    m_source->cancelToken = CancelToken();
}

void SourceDebugLogic::onReady()
{
    keep(m_logger->listen([this](const LogRecord& record) {
        m_lines += record.time.toString(u"HH:mm:ss.zzz: ") + record.message + u" \n"_qs;
        // Restarting a running timer with each record would put off the output for as long as
        // records keep coming.
        if (!m_flush.isActive())
            m_flush.start();
    }));
    start(findCategories(), QStringLiteral("looking for categories"));
}

void SourceDebugLogic::debugSource(const QString& keyword)
{
    if (keyword.isEmpty())
        return Screen::shared().toast(Trans::tr("common_keywordHint"));
    begin([=, this] { return SourceHttp::debugSource(m_source, keyword, m_logger); });
}

void SourceDebugLogic::debugDiscovery()
{
    begin([this] { return SourceHttp::debugDiscovery(m_source, m_logger); });
}

PageTask<> SourceDebugLogic::findCategories()
{
    m_discovers = co_await DiscoverySources::hasCategories(m_source);
    emit changed();
}

void SourceDebugLogic::begin(std::function<Task<bool>()> job)
{
    if (m_debugging)
        return;
    SourceHosts::open(*m_source);
    // Lines of the former run that weren't shown yet must not appear after `cleared`.
    m_lines.clear();
    emit cleared();
    m_debugging = true;
    emit changed();
    start(run(std::move(job)), QStringLiteral("debugging a source"));
}

// Takes the job by value: the coroutine keeps it, and with it the captured keyword, until the job
// has ended.
PageTask<> SourceDebugLogic::run(std::function<Task<bool>()> job)
{
    try {
        co_await job();
    } catch (...) {
        Screen::shared().toast(currentErrorText(), ToastKind::error);
    }
    m_debugging = false;
    emit changed();
}

}
