// The shelf's page over 5000 books: scrolling it, and loading it anew. The longest step on the interface thread counts.
#include "screens/shelf/shelf_logic.h"
#include "support/program.h"
#include "support/sample_library.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/routes.h"
#include "ui/qml_module.h"

#include <QCoreApplication>
#include <QQmlEngine>
#include <QQmlIncubationController>
#include <QQuickItem>
#include <QQuickRenderControl>
#include <QQuickView>

#include <benchmark/benchmark.h>

#include <ctime>
#include <unistd.h>

using namespace reader;

namespace {

constexpr int bookCount = 5000;

double megabytes()
{
    QFile file(QStringLiteral("/proc/self/statm"));
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// In milliseconds, without the waits for a busy machine.
double threadTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

class ShelfWindow {
public:
    // The one of the program, which never ends.
    static ShelfWindow& shared()
    {
        static auto* window = new ShelfWindow;
        return *window;
    }

    static ShelfLogic& logic() { return *Logic::find<ShelfLogic>(); }
    QQuickItem* list() const { return m_root->findChild<QQuickItem*>(QStringLiteral("books")); }

    // One frame, without what the graphics thread does. Gives its longest step.
    double step(const std::function<void()>& change = [] { })
    {
        const double start = threadTime();
        change();
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        m_control.polishItems();
        const double middle = threadTime();
        // Windows do this in events of its own, a third of each frame.
        m_ahead.incubateFor(5);
        return std::max(middle - start, threadTime() - middle);
    }
    void settle()
    {
        for (int i = 0; i < 100; ++i)
            step();
    }

private:
    ShelfWindow()
    {
        startProgram();
        await(fillSampleLibrary(bookCount));
        Navigator::shared().open(QStringLiteral("/shelf"));
        m_engine.setIncubationController(&m_ahead);
        ui::setupQml(m_engine);
        m_window.setGeometry(0, 0, 1024, 768);
        QQmlComponent component(&m_engine, routes::viewUrl(QStringLiteral("Ui/RootView.qml")));
        m_root.reset(qobject_cast<QQuickItem*>(component.create()));
        m_root->setParentItem(m_window.contentItem());
        m_root->setSize(m_window.size());
        while (logic().isLoading())
            step();
    }

    QQmlEngine m_engine;
    QQmlIncubationController m_ahead;
    QQuickRenderControl m_control;
    QQuickWindow m_window {&m_control};
    std::unique_ptr<QQuickItem> m_root;
};

void scrolling(benchmark::State& state)
{
    ShelfWindow& window = ShelfWindow::shared();
    PrefsOther::shelfGrid.set(state.range(0) == 1);
    window.settle();
    QQuickItem* list = window.list();
    constexpr double distance = 40;
    double place = 0;
    double longest = 0;
    const double before = megabytes();
    for (auto _ : state)
        longest = std::max(longest, window.step([&] { list->setProperty("contentY", place += distance); }));
    state.counters["longest ms"] = longest;
    state.counters["MB more"] = megabytes() - before;
}
BENCHMARK(scrolling)->ArgName("grid")->Arg(0)->Arg(1)->Iterations(2500)->Unit(benchmark::kMillisecond);

void reloading(benchmark::State& state)
{
    ShelfWindow& window = ShelfWindow::shared();
    window.settle();
    double longest = 0;
    for (auto _ : state) {
        bool loaded = false;
        const auto watch = QObject::connect(ShelfWindow::logic().books(), &BookList::dataChanged, [&] { loaded = true; });
        ShelfWindow::logic().setInSight(false);
        Event::bus().fire(ShelfEvent {});
        window.step();
        ShelfWindow::logic().setInSight(true);
        while (!loaded)
            longest = std::max(longest, window.step());
        QObject::disconnect(watch);
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(reloading)->Iterations(50)->Unit(benchmark::kMillisecond);

}
