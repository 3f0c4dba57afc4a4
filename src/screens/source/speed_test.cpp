/*
 * Runs a SourceRun over a list of source addresses, one run at a time; whether m_run holds one is
 * what counts as running. The run calls measure for an address, and both its own finish and stop
 * lead to end, which lets go of it. Only a run that finishes by itself emits finished.
 */
#include "screens/source/speed_test.h"

#include "base/screen.h"
#include "rules/source_http.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

namespace reader {

void SpeedTest::begin(const QStringList& urls)
{
    if (urls.isEmpty())
        return;
    if (m_run)
        return Screen::shared().toast(Trans::tr("source_waitMeasure"));
    m_run = std::make_unique<SourceRun>(&SpeedTest::measure);
    connect(m_run.get(), &SourceRun::changed, this, &SpeedTest::changed);
    connect(m_run.get(), &SourceRun::finished, this, [this] {
        end();
        emit finished();
    });
    m_run->add(urls);
    Screen::shared().toast(Trans::tr("source_startMeasure"));
}

void SpeedTest::stop()
{
    if (!m_run)
        return;
    // Cut off first, so that a finish reported while the run stops can't call end a second time,
    // when m_run is already null.
    m_run->disconnect(this);
    m_run->stop();
    end();
}

void SpeedTest::withdraw(const QStringList& urls)
{
    if (m_run)
        m_run->withdraw({urls.begin(), urls.end()});
}

void SpeedTest::end()
{
    // The run may be what calls.
    m_run.release()->deleteLater();
    emit changed();
}

Task<bool> SpeedTest::measure(QString url, CancelToken cancel)
{
    const BookSourcePtr source = co_await Dbm::bookSource().get(url);
    if (!source || cancel.isCancelled())
        co_return false;
    source->cancelToken = cancel;
    co_await SourceHttp::testSpeed(source);
    // A test cut short gives no true time, so nothing is stored.
    if (cancel.isCancelled())
        co_return false;
    co_await Dbm::bookSource().updateWeight(url, std::nullopt, source->respondTime);
    co_return true;
}

}
