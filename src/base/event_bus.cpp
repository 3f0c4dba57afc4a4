#include "base/event_bus.h"

#include "base/task.h"

namespace reader {

void EventBus::deliver(std::type_index type, std::shared_ptr<const void> event) const
{
    std::vector<std::shared_ptr<Subscriber>> addressees;
    for (const auto& subscriber : *m_subscribers) {
        if (subscriber->type == type)
            addressees.push_back(subscriber);
    }
    if (addressees.empty())
        return;
    post([addressees = std::move(addressees), event = std::move(event)] {
        for (const auto& subscriber : addressees) {
            if (subscriber->active)
                guarded("event listener", [&] { subscriber->listener(event.get()); });
        }
    });
}

Subscription EventBus::subscribe(std::type_index type, std::function<void(const void*)> listener)
{
    auto subscriber = std::make_shared<Subscriber>(Subscriber {type, std::move(listener)});
    m_subscribers->push_back(subscriber);
    return Subscription([subscriber, weak = std::weak_ptr(m_subscribers)] {
        subscriber->active = false;
        if (const auto subscribers = weak.lock())
            std::erase(*subscribers, subscriber);
    });
}

EventBus& Event::bus()
{
    static EventBus bus;
    return bus;
}

}
