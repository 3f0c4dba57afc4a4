// The functions that are called when something happens, in the order in which they were added. A listener may add and
// end others, itself, and whoever holds the list. What one throws is printed and doesn't reach the rest.
#pragma once

#include "base/subscription.h"
#include "base/task.h"

#include <functional>
#include <memory>
#include <vector>

namespace reader {

template <typename... Args> class Listeners {
    struct Listener {
        std::function<void(Args...)> function;
        bool active = true;
    };

public:
    [[nodiscard]] Subscription add(std::function<void(Args...)> function)
    {
        auto listener = std::make_shared<Listener>(Listener {std::move(function)});
        m_listeners->push_back(listener);
        return Subscription([listener, weak = std::weak_ptr(m_listeners)] {
            listener->active = false;
            if (const auto listeners = weak.lock())
                std::erase(*listeners, listener);
        });
    }
    void clear()
    {
        for (const auto& listener : *m_listeners)
            listener->active = false;
        m_listeners->clear();
    }

    void call(Args... args) const { current()(args...); }
    // A function that calls those who listen now, unless they have stopped by then.
    std::function<void(Args...)> current() const
    {
        return [listeners = *m_listeners](Args... args) {
            for (const auto& listener : listeners) {
                if (listener->active)
                    guarded("listener", [&] { listener->function(args...); });
            }
        };
    }

private:
    std::shared_ptr<std::vector<std::shared_ptr<Listener>>> m_listeners
        = std::make_shared<std::vector<std::shared_ptr<Listener>>>();
};

}
