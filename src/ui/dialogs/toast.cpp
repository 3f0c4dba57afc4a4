#include "ui/dialogs/toast.h"

namespace reader {

Toast& Toast::shared()
{
    static Toast toast;
    return toast;
}

Toast::Toast()
{
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, &Toast::changed);
}

void Toast::show(const QString& message, int kind, int time)
{
    if (message.isEmpty())
        return;
    Toast& toast = shared();
    toast.m_message = message;
    toast.m_kind = kind;
    // Chinese texts take few characters.
    toast.m_timer.start(time > 0 ? time : std::clamp<int>(1200 + int(message.size()) * 60, 2000, 6000));
    emit toast.changed();
}

}
