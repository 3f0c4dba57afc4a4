// For what is saved again and again, such as a place with each page.
#pragma once

#include "base/cancel_token.h"
#include "base/screen.h"

#include <QSet>

namespace reader {

namespace detail {
inline QSet<QString> toldFailures;
}

// A failure is said once on the screen, by the key of the action's text, until it has worked again.
template <typename T> Task<> saveOrTell(QString action, Task<T> save)
{
    try {
        co_await save;
        detail::toldFailures.remove(action);
    } catch (const CancelledError&) {
        throw;
    } catch (...) {
        if (!detail::toldFailures.contains(action))
            Screen::shared().tellFailure(action, std::current_exception());
        detail::toldFailures.insert(action);
        throw;
    }
}

}
