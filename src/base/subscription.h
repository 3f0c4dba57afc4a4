// The handle of something that was subscribed to; it ends the subscription with itself.
#pragma once

#include <functional>
#include <utility>

namespace reader {

// Runs the callback it holds at most once, on cancel(), on being assigned over or at destruction;
// a move hands the callback on and leaves the source with nothing to run.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> cancel) : m_cancel(std::move(cancel)) { }
    Subscription(Subscription&& other) noexcept : m_cancel(std::exchange(other.m_cancel, nullptr)) { }
    Subscription& operator=(Subscription&& other) noexcept
    {
        if (this != &other) {
            cancel();
            m_cancel = std::exchange(other.m_cancel, nullptr);
        }
        return *this;
    }
    ~Subscription() { cancel(); }

    void cancel()
    {
        // Emptied before the call, so a callback that comes back here finds nothing to run.
        if (auto cancel = std::exchange(m_cancel, nullptr))
            cancel();
    }

private:
    std::function<void()> m_cancel;
};

}
