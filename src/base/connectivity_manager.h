// Follows whether the machine is online, and holds tasks back until it is.
#pragma once

#include "base/perform.h"

#include <QDebug>

namespace reader {

class ConnectivityManager {
public:
    static ConnectivityManager& instance();

    // Begins to follow the platform; later calls do nothing.
    void setup();
    // True until the platform reports otherwise.
    bool isOnline() const { return m_online.isDone(); }
    // Whether sending may cost the user money. Cables and Wi-Fi don't, and neither does a connection of an unknown kind.
    bool isMobile();
    // Ends at once when online.
    Task<> waitUntilOnline();

    // Waits until online and gives the task's result, or none when it fails; what failed is printed.
    template <typename Job> Task<std::optional<JobResult<Job>>> runWhenOnline(Job task)
    {
        co_await waitUntilOnline();
        try {
            co_return co_await perform(std::move(task));
        } catch (...) {
            qWarning().noquote().nospace() << "Network: 网络任务执行失败: " << currentErrorText();
            co_return std::nullopt;
        }
    }

    // What the platform reports.
    void update(bool online);

private:
    ConnectivityManager() { m_online.resolve(); }

    bool m_isSetUp = false;
    // Done while online.
    Deferred<> m_online;
};

}
