/*
 * Fetches the current job whenever the service reports a change, and once a second while jobs run;
 * at a count of 0 the timer rests until the next change.
 */
#include "ui/window/progressing_float.h"

#include <QDateTime>

namespace reader {

using namespace std::chrono_literals;

ProgressingFloat::ProgressingFloat(QObject* parent) : QObject(parent)
{
    connect(&ProgressingService::instance(), &ProgressingService::changed, this, &ProgressingFloat::show);
    m_timer.callOnTimeout(this, &ProgressingFloat::show);
    show();
}

void ProgressingFloat::show()
{
    m_current = ProgressingService::instance().getCurrent(QDateTime::currentSecsSinceEpoch());
    if (count() == 0)
        m_timer.stop();
    else if (!m_timer.isActive())
        m_timer.start(1s);
    emit changed();
}

}
