// How screens and services learn of changes made elsewhere: a writer fires a small typed event after its write, and
// whoever follows that type reloads what it shows.
#pragma once

#include "base/subscription.h"

#include <functional>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

namespace reader {

class EventBus {
public:
    // Delivers in a later turn of the loop, in the order of subscription, to those who are subscribed now and still are
    // then. Belongs to the interface thread.
    template <typename E> void fire(E event) const
    {
        const auto shared = std::make_shared<const E>(std::move(event));
        deliver(typeid(E), shared);
    }

    template <typename E> [[nodiscard]] Subscription on(std::function<void(const E&)> listener)
    {
        return subscribe(
            typeid(E), [listener = std::move(listener)](const void* event) { listener(*static_cast<const E*>(event)); });
    }

private:
    struct Subscriber {
        std::type_index type;
        std::function<void(const void*)> listener;
        bool active = true;
    };
    void deliver(std::type_index type, std::shared_ptr<const void> event) const;
    Subscription subscribe(std::type_index type, std::function<void(const void*)> listener);

    std::shared_ptr<std::vector<std::shared_ptr<Subscriber>>> m_subscribers
        = std::make_shared<std::vector<std::shared_ptr<Subscriber>>>();
};

namespace Event {
EventBus& bus();
}

}
