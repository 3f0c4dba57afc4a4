/*
 * Keeps one message and a timer; the message counts as shown while the timer runs.
 */
#include "ui/toast.h"

namespace reader {

Toast& Toast::shared()
{
    static Toast toast;
    return toast;
}

Toast::Toast()
{
    m_timer.setSingleShot(true);
    // The timer is already inactive by then, so isShown() reads false.
    connect(&m_timer, &QTimer::timeout, this, &Toast::changed);
}

void Toast::show(const QString& message)
{
    if (message.isEmpty())
        return;
    Toast& toast = shared();
    // 10 characters stay for 2000 ms, 80 or more for 6000.
    toast.m_message = message;
    // Long enough to read: Chinese texts take few characters.
    toast.m_timer.start(std::clamp<int>(1200 + int(message.size()) * 60, 2000, 6000));
    emit toast.changed();
}

}
