// The heat map of ten years, scrolled from end to end and painted in software. The longest step on the interface thread
// counts.
#include "screens/duration/read_heatmap_logic.h"
#include "support/sample_library.h"
#include "support/stepped_window.h"

#include <QQuickView>

#include <benchmark/benchmark.h>

using namespace reader;

namespace {

void heatmap(benchmark::State& state)
{
    // Has to come before the first window is made, since Qt Quick settles on its graphics API
    // once, when a scene graph first starts.
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    SteppedWindow& window = SteppedWindow::shared();
    await(fillSampleReading(3650));
    Navigator::shared().open(QStringLiteral("/mine/readHeatmap"));
    auto* logic = Logic::find<ReadHeatmapLogic>();
    // The years are loaded after the page has opened. The loop sleeps between events and goes on
    // once there is at least one year to show.
    while (logic->years()->count() == 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

    QQuickView view(&window.engine(), nullptr);
    // Must come before setSource, which creates the root object; properties that are set later
    // would miss its creation.
    view.setInitialProperties({{QStringLiteral("logic"), QVariant::fromValue<QObject*>(logic)}});
    view.setResizeMode(QQuickView::SizeRootObjectToView);
    view.resize(1024, 768);
    view.setSource(routes::viewUrl(QStringLiteral("Screens/ReadHeatmapPage.qml")));
    view.show();
    bool drawn = false;
    QObject::connect(&view, &QQuickWindow::frameSwapped, &view, [&] { drawn = true; });
    double longest = 0;
    // Runs the event loop until a new frame has been shown, and times each turn by itself. drawn
    // is cleared first, so a frame from before doesn't count. It ends only if something makes the
    // window paint, which is why each call follows a change of contentY.
    const auto finishFrame = [&] {
        drawn = false;
        while (!drawn) {
            const double start = threadTime();
            QCoreApplication::processEvents();
            longest = std::max(longest, threadTime() - start);
        }
    };
    // Argument 1 takes the list of years and the second tab, 0 the months and the first. List and
    // tab must fit together, as a hidden list paints nothing.
    auto* list
        = view.rootObject()->findChild<QQuickItem*>(state.range(0) == 1 ? QStringLiteral("years") : QStringLiteral("months"));
    view.rootObject()->findChild<QQuickItem*>(QStringLiteral("tabs"))->setProperty("currentIndex", int(state.range(0)));
    // Three small moves let the tab change, the layout and the first painting pass. What they cost
    // is thrown away when longest is set back to 0.
    for (int i = 0; i < 3; ++i) {
        list->setProperty("contentY", i);
        finishFrame();
    }

    longest = 0;
    bool atEnd = false;
    for (auto _ : state) {
        // The number of iterations is fixed at 2,000, so once the end is reached the rest pass
        // without work. They cover 2,000 * 40 = 80,000 pixels at most; the counter "to the end" is
        // 1 if that was enough.
        if (atEnd)
            continue;
        constexpr double distance = 40;
        list->setProperty("contentY", list->property("contentY").toDouble() + distance);
        finishFrame();
        atEnd = list->property("atYEnd").toBool();
    }
    state.counters["longest ms"] = longest;
    state.counters["to the end"] = atEnd;
    Navigator::shared().close();
}
BENCHMARK(heatmap)->ArgName("years")->Arg(0)->Arg(1)->Iterations(2000)->Unit(benchmark::kMillisecond);

}
