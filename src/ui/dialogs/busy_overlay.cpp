#include "ui/dialogs/busy_overlay.h"

namespace reader {

BusyOverlay& BusyOverlay::shared()
{
    static BusyOverlay overlay;
    return overlay;
}

void BusyOverlay::show(const QString& message)
{
    ++m_count;
    m_message = message;
    m_progress = -1;
    emit changed();
}

void BusyOverlay::hide()
{
    if (m_count == 0)
        return;
    --m_count;
    emit changed();
}

void BusyOverlay::setProgress(double progress, const QString& message)
{
    m_message = message;
    setProgress(progress);
}

void BusyOverlay::setProgress(double progress)
{
    m_progress = progress;
    emit changed();
}

}
