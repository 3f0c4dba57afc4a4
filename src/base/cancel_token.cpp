/*
 * Keeps the actions to run on cancelling in a list behind a mutex. Whoever cancels first takes the
 * whole list, so a second cancel finds it empty and no action runs twice.
 */
#include "base/cancel_token.h"

namespace reader {

void CancelToken::cancel() const
{
    std::list<std::function<void()>> actions;
    {
        const std::lock_guard lock(m_state->mutex);
        m_state->cancelled = true;
        actions.swap(m_state->actions);
    }
    // Runs outside the lock: the mutex isn't recursive, and an action may use this token again.
    for (const auto& action : actions)
        action();
}

Subscription CancelToken::onCancel(std::function<void()> action) const
{
    {
        const std::lock_guard lock(m_state->mutex);
        if (!m_state->cancelled) {
            const auto entry = m_state->actions.insert(m_state->actions.end(), std::move(action));
            // Held weakly, so a subscription doesn't keep the state alive.
            return Subscription([weak = std::weak_ptr(m_state), entry] {
                const auto state = weak.lock();
                if (!state)
                    return;
                const std::lock_guard lock(state->mutex);
                // Once cancelled, the list has moved on to the thread that runs it.
                if (!state->cancelled)
                    state->actions.erase(entry);
            });
        }
    }
    action();
    return {};
}

}
