/*
 * Keeps the state of one job at a time and reports its changes through `changed`. `begin` hands
 * out a token and starts a one-second timer, `setProgress` moves the percentage, and `end` puts a
 * result in its place.
 */
#include "books/long_job.h"

#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

using namespace std::chrono_literals;

QString someOf(const QStringList& names)
{
    constexpr qsizetype shown = 3;
    const QString first = names.mid(0, shown).join(Trans::tr("common_nameSeparator"));
    return names.size() > shown ? first + u'…' : first;
}

LongJob::LongJob()
{
    m_patience.setSingleShot(true);
    m_patience.callOnTimeout([this] {
        // Reached only by a job that lasts the full second, as `end` stops the timer.
        m_isShown = true;
        emit changed();
    });
}

// Cut, not rounded: 0.999 gives 99%.
QString LongJob::text() const { return m_isRunning ? m_name + u" %1%"_qs.arg(int(m_progress * 100)) : m_result; }

CancelToken LongJob::begin(const QString& name)
{
    m_name = name;
    m_progress = 0;
    m_cancel = CancelToken();
    m_isRunning = true;
    m_isShown = false;
    m_patience.start(1s);
    emit changed();
    return m_cancel;
}

void LongJob::setProgress(double progress)
{
    m_progress = progress;
    emit changed();
}

void LongJob::end(const QString& result, const QStringList& names)
{
    m_result = result;
    m_names = names;
    m_isRunning = false;
    // Without a result nothing stays in sight, even if the job was shown.
    m_isShown = !result.isEmpty();
    m_patience.stop();
    emit changed();
}

void LongJob::close()
{
    // This only asks: the job counts as running until `end` is called.
    if (m_isRunning)
        m_cancel.cancel();
    else
        end();
}

void LongJob::open()
{
    // More would take a view of its own.
    constexpr qsizetype most = 500;
    if (m_isRunning || m_names.isEmpty())
        return;
    const QString names = m_names.mid(0, most).join(u'\n') + (m_names.size() > most ? u"\n…"_qs : QString());
    start(Screen::shared().ask({.title = m_result, .text = names, .answers = {{Trans::tr("common_confirm")}}}),
        QStringLiteral("showing what failed"));
}

}
