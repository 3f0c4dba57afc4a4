// What a page loads, and loads again when something changes: only the newest run goes on.
//
//   Reload m_reload {this, &ShelfLogic::load, "loading the shelf"};
//   m_reload.now();      // the user waits for it
//   m_reload.soon();     // something has changed, and more may follow
//
// As a property it tells the page how the load stands, and offers another try: EmptyWidget { load: logic.reload }
#pragma once

#include "base/executors.h"
#include "base/page_task.h"
#include "base/screen.h"

#include <QObject>

namespace reader {

class Reload : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool running READ isRunning NOTIFY changed)
    // Until something is there for the first time, or the load has failed.
    Q_PROPERTY(bool pending READ isPending NOTIFY changed)
    // Why the newest load failed, in words for the user.
    Q_PROPERTY(QString failure READ failure NOTIFY changed)
    // A page below another one waits: what `soon` asks for is loaded at the next look.
    Q_PROPERTY(bool inSight MEMBER m_inSight WRITE setInSight)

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
    }
    ~Reload() override { m_run.stop(); }

    Q_INVOKABLE void now()
    {
        m_executor.dispose();
        begin();
    }
    void soon()
    {
        m_isStale = !m_inSight;
        if (m_isStale)
            return;
        start(m_executor.run([this]() -> Task<> { return begin(), done(); }), m_operation);
    }
    bool isRunning() const { return m_run.isRunning(); }
    bool isPending() const { return !m_hasLoaded && m_failure.isEmpty(); }
    const QString& failure() const { return m_failure; }
    void setInSight(bool inSight)
    {
        m_inSight = inSight;
        if (inSight && std::exchange(m_isStale, false))
            now();
    }

signals:
    void changed();

private:
    static Task<> done() { co_return; }
    void begin()
    {
        m_run.stop();
        m_failure.clear();
        m_run = m_load();
        start(m_run, m_operation);
        m_run.whenDone([this](const std::exception_ptr& error) {
            m_failure = error ? Screen::shared().reasonOf(error) : QString();
            m_hasLoaded |= !error;
            emit changed();
        });
        if (m_run.isRunning())
            emit changed();
    }

    std::function<PageTask<>()> m_load;
    QString m_operation;
    DebounceExecutor m_executor;
    PageTask<> m_run;
    bool m_hasLoaded = false;
    bool m_inSight = true;
    bool m_isStale = false;
    QString m_failure;
};

}
