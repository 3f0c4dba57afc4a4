// How screens and services learn of changes made elsewhere: a writer fires a small typed event after its write, and
// whoever follows that type reloads what it shows.
#pragma once

#include "base/listeners.h"

#include <map>
#include <typeindex>

namespace reader {

class EventBus {
public:
    // Delivers in a later turn of the loop, in the order of subscription, to those who are subscribed now and still are
    // then. Belongs to the interface thread.
    template <typename E> void fire(E event)
    {
        post([deliver = m_listeners[typeid(E)].current(), event = std::move(event)] { deliver(&event); });
    }

    template <typename E> [[nodiscard]] Subscription on(std::function<void(const E&)> listener)
    {
        return m_listeners[typeid(E)].add(
            [listener = std::move(listener)](const void* event) { listener(*static_cast<const E*>(event)); });
    }

private:
    std::map<std::type_index, Listeners<const void*>> m_listeners;
};

namespace Event {
EventBus& bus();
}

}
