/*
 * Waits for a pause in drawing and then has both databases and the allocator give memory back.
 * Each new frame starts the wait again, so the timer fires only once the window stands still.
 */
#include "ui/window/idle_memory.h"

#include "base/events.h"
#include "base/freed_memory.h"
#include "store/dbm.h"
#include "store/reader_database.h"
#include "ui/navigation/get_navigation_ext.h"

#include <QQuickWindow>

namespace reader {

using namespace std::chrono_literals;

namespace {

Task<> giveBack()
{
    const auto shrink = [](store::Connection& c) { c.execute("PRAGMA shrink_memory"); };
    co_await Dbm::dataDatabase()->run(shrink);
    co_await Dbm::contentDatabase()->run(shrink);
    // Comes last, so that it also covers what the databases have just freed.
    giveBackFreedMemory();
}

}

IdleMemory::IdleMemory(QQuickWindow& window)
{
    m_rest.setSingleShot(true);
    m_rest.callOnTimeout([] { start(giveBack(), QStringLiteral("giving back memory")); });
    connect(&window, &QQuickWindow::frameSwapped, this, [this] {
        // From the shelf the next book opens faster with what is there.
        m_rest.start(GetNavigationExt::isRoute(QStringLiteral("/read3rd")) ? 10s : 5min);
    });
    m_life = Event::bus().on<AppLifeEvent>([this](const AppLifeEvent& event) {
        // A window out of sight may draw no more frames, so this cuts a running wait of five
        // minutes short.
        if (event.state == AppLifecycleState::hidden || event.state == AppLifecycleState::paused)
            m_rest.start(10s);
    });
}

}
