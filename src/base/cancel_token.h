// Asks running work to stop. Copies share one state; any thread may cancel or ask.
#pragma once

#include "base/subscription.h"

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <stdexcept>

namespace reader {

struct CancelledError : std::runtime_error {
    CancelledError() : std::runtime_error("cancelled") { }
};

class CancelToken {
public:
    CancelToken() : m_state(std::make_shared<State>()) { }

    void cancel() const;
    bool isCancelled() const { return m_state->cancelled.load(std::memory_order_relaxed); }
    void throwIfCancelled() const
    {
        if (isCancelled())
            throw CancelledError();
    }
    // Runs the action on the thread that cancels, or at once when that has happened already.
    [[nodiscard]] Subscription onCancel(std::function<void()> action) const;

    bool operator==(const CancelToken& other) const { return m_state == other.m_state; }

private:
    struct State {
        std::atomic<bool> cancelled = false;
        std::mutex mutex;
        std::list<std::function<void()>> actions;
    };
    std::shared_ptr<State> m_state;
};

}
