// Scrolling a long shelf: the longest and the mean step on the interface thread, and the memory that it takes.
#include "model/book.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "ui/qml_module.h"

#include <QAbstractListModel>
#include <QApplication>
#include <QFile>
#include <QImage>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQmlIncubator>
#include <QQuickItem>
#include <QQuickRenderControl>
#include <QQuickWindow>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <ctime>
#include <unistd.h>

using namespace reader;

namespace {

// A model with a single role. The books are made in the constructor and don't change afterwards,
// so no signals of change are needed.
class Shelf : public QAbstractListModel {
public:
    explicit Shelf(int count)
    {
        const QString cover = Folder::image().filePath(QStringLiteral("cover.jpg"));
        QImage picture(600, 900, QImage::Format_RGB32);
        picture.fill(Qt::darkCyan);
        picture.save(cover);
        for (int i = 0; i < count; ++i) {
            // A file of its own for each book.
            const QString name = QStringLiteral("%1.jpg").arg(i);
            // Links need only one picture on the disk for all the names. In the second benchmark
            // they exist already: link() then changes nothing, and the old ones still lead to
            // cover.jpg.
            QFile::link(cover, Folder::image().filePath(name));
            m_books.append(std::make_shared<Book>(BookFields {.bookUrl = QString::number(i),
                .origin = QStringLiteral("https://a"),
                .originName = QStringLiteral("晨光书库"),
                .name = QStringLiteral("第%1本书的书名").arg(i),
                .author = QStringLiteral("作者"),
                .coverUrl = name,
                .latestChapterTitle = QStringLiteral("第一百章 终点"),
                .lastCheckTime = 1'700'000'000'000,
                .totalChapterNum = 100}));
        }
    }
    int rowCount(const QModelIndex&) const override { return int(m_books.size()); }
    // The role is ignored, as there is only one. The row must exist; it isn't checked.
    QVariant data(const QModelIndex& index, int) const override { return QVariant::fromValue(m_books[index.row()]); }
    QHash<int, QByteArray> roleNames() const override { return {{Qt::UserRole, "book"}}; }

private:
    QList<BookPtr> m_books;
};

// The second field of statm is the resident memory in pages: 25,600 pages of 4096 bytes are 100
// MB. Gives 0 where the file can't be read.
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

void scroll(benchmark::State& state, const QByteArray& tile)
{
    static const QTemporaryDir home;
    // Runs once for both benchmarks. The variables must be set before the folders and preferences
    // are set up, or these would use the user's own home.
    static const bool once = [] {
        for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            qputenv(name, home.path().toUtf8());
        FsEntities::initDirs();
        Prefs::setup();
        return true;
    }();
    Q_UNUSED(once)
    QQmlEngine engine;
    // As windows do: what lies ahead is made in slices, a third of each frame.
    QQmlIncubationController ahead;
    engine.setIncubationController(&ahead);
    ui::setupQml(engine);
    // With a render control the window needs no screen. Nothing is drawn here: only making,
    // binding and laying out the items is measured.
    QQuickRenderControl control;
    QQuickWindow window(&control);
    window.setGeometry(0, 0, 1024, 768);

    Shelf shelf(int(state.range(0)));
    QQmlComponent component(&engine);
    component.setData(
        "import QtQuick\nimport Reader.Ui\nAdaptiveGrid { reuseItems: true; width: 1024; height: 768; " + tile + " }",
        QUrl(QStringLiteral("qrc:/Shelf.qml")));
    // Made after the shelf, so that the view is destroyed first and doesn't outlive its model.
    const std::unique_ptr<QObject> view(
        component.createWithInitialProperties({{QStringLiteral("model"), QVariant::fromValue<QObject*>(&shelf)}}));
    if (!view)
        return state.SkipWithError(component.errorString().toUtf8().constData());
    // Only the visual parent. The pointer above still owns the view.
    qobject_cast<QQuickItem*>(view.get())->setParentItem(window.contentItem());

    constexpr double step = 40;
    double place = 0;
    double longest = 0;
    // Keeps the longest single step in processor time of this thread. Making tiles ahead is
    // measured as a step of its own, not added to the scrolling.
    const auto measured = [&](const auto& function) {
        const double start = threadTime();
        function();
        longest = std::max(longest, threadTime() - start);
    };
    const auto next = [&] {
        measured([&] {
            view->setProperty("contentY", place += step);
            QCoreApplication::processEvents();
            // processEvents() called outside a running loop may leave deferred deletions waiting.
            // Unless they are sent here, discarded objects would pile up and count as memory used.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            control.polishItems();
        });
        measured([&] { ahead.incubateFor(5); });
    };
    // Until the caches are full.
    for (int i = 0; i < 500; ++i)
        next();
    const double before = megabytes();
    // The first 500 steps, 20,000 pixels, build the first tiles and load code. Their times are
    // dropped and the memory is counted from here.
    longest = 0;
    for (auto _ : state)
        next();
    state.counters["longest ms"] = longest;
    state.counters["MB more"] = megabytes() - before;
}

void list(benchmark::State& state) { scroll(state, "itemHeight: 92; delegate: BookWidget { }"); }
BENCHMARK(list)->Arg(5000)->Iterations(5000)->Unit(benchmark::kMillisecond);

void grid(benchmark::State& state) { scroll(state, "coverLabelHeight: 40; phoneColumns: 3; delegate: BookGridTile { }"); }
BENCHMARK(grid)->Arg(5000)->Iterations(3000)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
