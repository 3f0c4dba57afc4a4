// What a page loads, and loads again when something changes: only the newest run goes on.
//
//   Reload m_reload {this, &ShelfLogic::load, "loading the shelf"};
//   m_reload.now();      // the user waits for it
//   m_reload.soon();     // something has changed, and more may follow
#pragma once

#include "base/executors.h"
#include "base/page_task.h"

namespace reader {

class Reload {
public:
    // Runs after a quiet time, or at once when the longest wait has passed since it last did.
    template <typename O>
    Reload(O* object, PageTask<> (O::*load)(), QString operation,
        std::chrono::milliseconds quiet = std::chrono::milliseconds(200),
        std::chrono::milliseconds longest = std::chrono::seconds(2))
        : m_load([object, load] { return (object->*load)(); })
        , m_operation(std::move(operation))
        , m_executor(quiet, longest)
    {
        // So that the page can say it.
        if constexpr (requires { object->setFailure(std::exception_ptr()); })
            m_onEnd = [object](const std::exception_ptr& error) { object->setFailure(error); };
    }
    ~Reload() { m_run.stop(); }
    Q_DISABLE_COPY(Reload)

    void now()
    {
        m_executor.dispose();
        begin();
    }
    void soon()
    {
        start(m_executor.run([this]() -> Task<> { return begin(), done(); }), m_operation);
    }
    bool isRunning() const { return m_run.isRunning(); }

private:
    static Task<> done() { co_return; }
    void begin()
    {
        m_run.stop();
        if (m_onEnd)
            m_onEnd(nullptr);
        m_run = m_load();
        start(m_run, m_operation, m_onEnd);
    }

    std::function<PageTask<>()> m_load;
    QString m_operation;
    std::function<void(const std::exception_ptr&)> m_onEnd;
    DebounceExecutor m_executor;
    PageTask<> m_run;
};

}
