// What a reader waits for: the layout of a novel, a book that opens, and pages that turn.
#include "base/archive.h"
#include "books/cache_book_service.h"
#include "reader/reading_screen.h"
#include "settings/trans.h"
#include "speech/tts_service.h"
#include "support/fake_voice.h"
#include "support/long_book.h"
#include "support/pulse.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/view_window.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QMetaEnum>
#include <QProcess>
#include <QTemporaryDir>
#include <sqlite3.h>

using namespace reader;

namespace {

// The window's size, and that of mutool's pages. The places where `dragColor` presses are worked
// out from it too.
constexpr QSize kSize(1024, 768);
constexpr int kChapters = 300;

// Some 3,300 characters.
QStringList chapterText(int chapter)
{
    QStringList paragraphs;
    // Each paragraph names its chapter and its own number, as in 第5回之12. `searchNovel` relies on
    // this: 第2999回 stands in one chapter alone.
    for (int i = 1; i <= 60; ++i)
        paragraphs.append(
            u"第%1回之%2：却说那人听了，点头不语。半晌方道：“你既来了，便是有缘；且坐下吃杯茶，慢慢的说与我听。”"_qs.arg(chapter)
                .arg(i));
    return paragraphs;
}

QString titleOf(int chapter) { return u"第%1章 风起"_qs.arg(chapter); }

double milliseconds(const QElapsedTimer& timer) { return double(timer.nsecsElapsed()) / 1e6; }

// What the benchmarks here share: one application, one window and one stored novel. Setting it up
// takes seconds, so it is done once, at the first call of `shared`, outside the measured loops.
struct Library {
    QTemporaryDir folder;
    std::unique_ptr<ReadingScreen> screen;
    BookPtr book;

    static Library& shared()
    {
        // On the heap and not deleted, so no destructor of the window or the book runs at exit,
        // when parts of Qt may be gone already.
        static auto* const library = new Library;
        return *library;
    }

    Library()
    {
        // These have to be set before the application and the library work out their folders, or
        // the user's own would be used.
        for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            qputenv(variable, folder.path().toUtf8());
        // No display and no graphics card are needed this way; the frames are drawn by Qt's
        // software renderer. Qt reads both variables while it starts, so they too come before the
        // application.
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qputenv("QT_QUICK_BACKEND", "software");
        // QApplication keeps references to the count and the arguments, so they have to live as
        // long as it does.
        static int count = 1;
        static char name[] = "reader";
        static char* arguments[] = {name, nullptr};
        new QApplication(count, arguments);
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) { });
        screen = std::make_unique<ReadingScreen>(kSize);

        QString text;
        for (int chapter = 1; chapter <= kChapters; ++chapter)
            text += titleOf(chapter) + '\n' + chapterText(chapter).join('\n') + '\n';
        write("novel.txt", text);
        book = ReadingScreen::import(folder.filePath("novel.txt"));
        // Its table of contents and the chapters around are stored from then on.
        open(5);
        // Runs the event loop meanwhile, which a plain sleep wouldn't, so work begun by opening
        // the book can finish before it is left.
        QTest::qWait(3000);
        screen->leave();
    }

    void write(const QString& name, const QString& text) const
    {
        QFile file(folder.filePath(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0)
            qFatal("can't write the novel");
    }

    Reader3rdLogic* open(int chapter) const { return screen->open(book, {{u"index"_qs, QString::number(chapter)}}); }

    // Writes the same chapters as an EPUB for mutool and returns its path. Each part becomes a
    // file in the folder first and is then zipped under its inner name.
    QString epub() const
    {
        QList<ZipFile> files;
        const auto add = [&](const QString& name, const QString& text) {
            // The folder is flat: META-INF/container.xml is kept as META-INF_container.xml and
            // gets its real name in the archive.
            const QString file = QString(name).replace('/', '_');
            write(file, text);
            files.append({folder.filePath(file), name});
        };
        // The EPUB standard wants this entry to be the first of the archive.
        add("mimetype", "application/epub+zip");
        add("META-INF/container.xml",
            "<container version=\"1.0\" xmlns=\"urn:oasis:names:tc:opendocument:xmlns:container\"><rootfiles>"
            "<rootfile full-path=\"book.opf\" media-type=\"application/oebps-package+xml\"/></rootfiles></container>");
        // Gathered while the chapters are written, so `book.opf` can follow only after the loop.
        // The spine gives the order of reading.
        QString items, spine;
        for (int chapter = 1; chapter <= kChapters; ++chapter) {
            const QString id = u"c%1"_qs.arg(chapter);
            items += u"<item id=\"%1\" href=\"%1.xhtml\" media-type=\"application/xhtml+xml\"/>"_qs.arg(id);
            spine += u"<itemref idref=\"%1\"/>"_qs.arg(id);
            add(id + ".xhtml",
                "<html xmlns=\"http://www.w3.org/1999/xhtml\"><head><title/></head><body><h1>" + titleOf(chapter) + "</h1><p>"
                    + chapterText(chapter).join("</p><p>") + "</p></body></html>");
        }
        add("book.opf",
            "<package xmlns=\"http://www.idpf.org/2007/opf\" version=\"2.0\"><metadata/><manifest>" + items + "</manifest><spine>"
                + spine + "</spine></package>");
        const QString path = folder.filePath("novel.epub");
        writeZip(path, files);
        return path;
    }
};

// `ratio` is the time beside that of mutool for the same pages.
void layOutNovel(benchmark::State& state)
{
    const Library& library = Library::shared();
    // Built before the loop, so writing it isn't part of either time.
    const QString epub = library.epub();
    const PageStyle style = PageStyle::from(*ReaderThemeExt::basic(), false);
    // The width that is left for text between the side paddings, not that of the whole window.
    const QSizeF column(kSize.width() - style.padding.left() - style.padding.right(), kSize.height() - 80);
    double own = 0, peer = 0;
    qint64 characters = 0;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        // The same page size and font size as ours, with the output thrown away. Starting the
        // process and reading the archive are part of its time.
        if (QProcess::execute("mutool",
                {"draw", "-q", "-F", "stext", "-W", QString::number(kSize.width()), "-H", QString::number(kSize.height()), "-S",
                    QString::number(style.of(TextScope::content).text.fontSize), "-o", "/dev/null", epub})
            != 0)
            return state.SkipWithError("install mupdf-tools to compare with mutool");
        peer += milliseconds(timer);
        timer.start();
        // Set back in each iteration, so the counter tells the length of one novel and not the sum
        // of all rounds.
        characters = 0;
        for (int chapter = 1; chapter <= kChapters; ++chapter) {
            const auto lines = ReaderUtils::generateLines(titleOf(chapter), chapterText(chapter).join('\n'), true);
            benchmark::DoNotOptimize(ReaderUtils::paginate(lines, style, column));
            // The end of the last line is the chapter's length. There has to be a line for `last`;
            // each chapter has a title and 60 paragraphs.
            characters += lines.last().range.end;
        }
        const double time = milliseconds(timer);
        own += time;
        state.SetIterationTime(time / 1000);
    }
    state.counters["ratio"] = own / peer;
    state.counters["characters"] = double(characters);
}
BENCHMARK(layOutNovel)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

// From the tap to the frame that shows the text; the book's chapters are stored.
void openBook(benchmark::State& state)
{
    const Library& library = Library::shared();
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        const Reader3rdLogic* logic = library.open(5);
        double time = 0;
        // Frames may be drawn before the page has its text, so those without columns don't count.
        // Once `time` is set, later frames leave it alone.
        const auto drawn = QObject::connect(&library.screen->window(), &QQuickWindow::afterRendering, [&] {
            if (time == 0 && logic->curPage().columns)
                time = milliseconds(timer);
        });
        // Ends with the first frame that has text, or with the first event after five seconds.
        while (time == 0 && timer.elapsed() < 5000)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        // The callback holds references to `time` and `timer`, which end with this iteration, so
        // it has to be cut off first.
        QObject::disconnect(drawn);
        state.SetIterationTime(time / 1000);
        // Leaves the reader so that the next iteration opens it anew.
        library.screen->leave();
    }
}
BENCHMARK(openBook)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

// From one book to another while the reader is open, to the frame that shows the other one's text.
void changeBook(benchmark::State& state)
{
    const Library& library = Library::shared();
    // Static, so its 20 chapters are stored once, however often the function is called.
    static const BookPtr other = [] {
        QStringList texts;
        for (int chapter = 1; chapter <= 20; ++chapter)
            texts.append(chapterText(chapter).join('\n'));
        return ReadingScreen::stored(u"https://127.0.0.1:1/other"_qs, texts);
    }();
    // The novel is open at the start, so the first change goes to the other book and the next one
    // back: ten each way in 20 iterations.
    library.open(5);
    QTest::qWait(1500);
    bool isOther = false;
    double worked = 0;
    for (auto _ : state) {
        isOther = !isOther;
        const BookPtr next = isOther ? other : library.book;
        const Pulse pulse;
        QElapsedTimer timer;
        timer.start();
        double time = 0;
        const auto drawn = QObject::connect(&library.screen->window(), &QQuickWindow::afterRendering, [&] {
            // Looked up at every frame, as the change may bring another object. The address is
            // compared because the old book's page has columns too and may still be drawn for a
            // while.
            const auto* logic = Logic::find<Reader3rdLogic>();
            if (time == 0 && logic->bookUrl() == next->bookUrl && logic->curPage().columns)
                time = milliseconds(timer);
        });
        // Called after connecting, so that no frame is missed.
        GetNavigationExt::gotoRead(next, 5);
        while (time == 0 && timer.elapsed() < 5000)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        state.SetIterationTime(time / 1000);
        // The time is already set, so this wait isn't in it. `pulse` still runs, so `worked_ms`
        // includes what follows the change.
        QTest::qWait(700);
        QObject::disconnect(drawn);
        worked = std::max(worked, pulse.longestWork());
    }
    state.counters["worked_ms"] = worked;
    library.screen->leave();
}
BENCHMARK(changeBook)->Unit(benchmark::kMillisecond)->Iterations(20)->UseManualTime();

// `held_ms` and `worked_ms` tell how long the interface thread was held at most, while the next chapter is being loaded.
void turnPages(benchmark::State& state)
{
    const Library& library = Library::shared();
    // Set before the book opens, so the reader starts with this mode. The range runs from 0 to 6,
    // one run for each value.
    PrefsReadLayout::flip.set(FlipMode(state.range(0)));
    state.SetLabel(enumName(FlipMode(state.range(0))).toStdString());
    Reader3rdLogic* logic = library.open(20);
    QTest::qWait(1500);
    double held = 0, worked = 0;
    for (auto _ : state) {
        // A chapter has few pages: every other turn one more is loaded and laid out.
        logic->flip.next();
        Pulse pulse;
        QElapsedTimer timer;
        timer.start();
        // An iteration takes at least 400 ms in any mode, so the counters tell the modes apart,
        // not the time.
        while (timer.elapsed() < 400)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        held = std::max(held, pulse.longest());
        worked = std::max(worked, pulse.longestWork());
    }
    state.counters["held_ms"] = held;
    state.counters["worked_ms"] = worked;
    library.screen->leave();
}
BENCHMARK(turnPages)->DenseRange(0, 6)->Unit(benchmark::kMillisecond)->Iterations(12);

// The same while another book of 5,000 chapters is being cached, from the moment on in which that begins.
void turnPagesWhileCaching(benchmark::State& state)
{
    const Library& library = Library::shared();
    const LongBook other(5000);
    PrefsReadLayout::flip.set(FlipMode::cover);
    Reader3rdLogic* logic = library.open(20);
    QTest::qWait(1500);
    auto& service = CacheBookService::shared();
    const CacheBookPtr job = await(service.getOrAddCacheBook(other.url));
    // Started and not awaited: caching has to go on beside the turns. `job` was fetched before, so
    // its progress can be read at the end.
    start(service.toggleCache(job, {.showDialog = false}), u"caching"_qs);
    // One for the whole run, where `turnPages` has one for each turn. It covers 60 turns of at
    // least 400 ms, some 24 seconds.
    Pulse pulse;
    for (auto _ : state) {
        logic->flip.next();
        QElapsedTimer timer;
        timer.start();
        while (timer.elapsed() < 400)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    state.counters["held_ms"] = pulse.longest();
    state.counters["worked_ms"] = pulse.longestWork();
    state.counters["cached"] = double(job->cachedChapterNum);
    // If the job had ended before the last turn, some turns would have been measured without any
    // caching beside them.
    if (!job->isCaching)
        state.SkipWithError("nothing was cached meanwhile");
    await(service.remove(other.url));
    library.screen->leave();
}
BENCHMARK(turnPagesWhileCaching)->Unit(benchmark::kMillisecond)->Iterations(60);

// The same while the pages follow a voice that speaks ten times as fast as people do: over the page itself, and on the voice's
// own one.
void followVoice(benchmark::State& state)
{
    const bool isOwnPage = state.range(0) == 1;
    const Library& library = Library::shared();
    state.SetLabel(isOwnPage ? "its own page" : "the reader");
    FakeVoice::install();
    FakeVoice::milliseconds = 300;
    PrefsReadLayout::flip.set(FlipMode::simulation);
    PrefsReadControl::speechSyncFlip.set(true);
    library.open(30);
    QTest::qWait(1500);
    await(TtsService::shared().readBook(library.book->copyWith(), 0.));
    // The voice goes to the chapter that the reader has open.
    TtsService::shared().toChapterAt(30, 0.5);
    if (isOwnPage)
        Navigator::shared().open(u"/speech"_qs);
    // Lets the start of the speech and the opening of the page pass, so that they aren't measured.
    QTest::qWait(1500);
    double held = 0, worked = 0;
    for (auto _ : state) {
        const Pulse pulse;
        QTest::qWait(1000);
        held = std::max(held, pulse.longest());
        worked = std::max(worked, pulse.longestWork());
    }
    state.counters["held_ms"] = held;
    state.counters["worked_ms"] = worked;
    // Shows that the voice did speak: with 0 here, the other two counters would say nothing about
    // following it.
    state.counters["sentences"] = double(FakeVoice::said().size());
    TtsService::shared().stop();
    // The voice's page lies over the reader, so it is closed before the reader is left.
    if (isOwnPage)
        Navigator::shared().close();
    library.screen->leave();
}
BENCHMARK(followVoice)->DenseRange(0, 1)->Unit(benchmark::kMillisecond)->Iterations(20);

// How long the interface thread was held at most while a panel is used, and by what follows.
template <typename Use> void measureWork(benchmark::State& state, Use use)
{
    double worked = 0;
    for (auto _ : state) {
        Pulse pulse;
        use();
        worked = std::max(worked, pulse.longestWork());
    }
    state.counters["worked_ms"] = worked;
}

// Switches the theme on before the book opens and waits for the page to settle. Pair it with
// `leaveTheme`, or the benchmarks that follow run with the theme too.
Reader3rdLogic* openWithTheme()
{
    PrefsReadControl::reader3rd.set(true);
    Reader3rdLogic* logic = Library::shared().open(20);
    QTest::qWait(1500);
    return logic;
}

void leaveTheme()
{
    Library::shared().screen->leave();
    PrefsReadControl::reader3rd.set(false);
}

// Through the picker, as a hand drags it; then the panels take their colours from the page, and the theme is written.
void dragColor(benchmark::State& state)
{
    Reader3rdLogic* logic = openWithTheme();
    logic->themeEditor.setProperty("colorTab", 2);
    logic->themeEditor.edit("global", "backgroundColor");
    QTest::qWait(1000);
    QQuickView& window = Library::shared().screen->window();
    // Kept to see afterwards whether the drag reached the picker at all.
    const QString before = logic->themeEditor.value().toString();
    measureWork(state, [&] {
        // In the window of 1024 by 768 this is (392, 378), and the drag ends at (632, 418). The
        // place depends on the panel's layout: move the picker and this has to move too.
        const QPoint start(kSize.width() / 2 - 120, kSize.height() - 390);
        QTest::mousePress(&window, Qt::LeftButton, {}, start);
        // 120 steps of 16 ms, some two seconds in all. Each goes two pixels to the right, and i /
        // 3 brings the last one 40 down, just where the button is released.
        for (int i = 1; i <= 120; ++i) {
            QTest::mouseMove(&window, start + QPoint(2 * i, i / 3));
            QTest::qWait(16);
        }
        QTest::mouseRelease(&window, Qt::LeftButton, {}, start + QPoint(240, 40));
        // Within the measured part, so that the work which follows the release counts.
        QTest::qWait(1500);
    });
    if (logic->themeEditor.value() == before)
        state.SkipWithError("the picker isn't where it was");
    leaveTheme();
}
BENCHMARK(dragColor)->Unit(benchmark::kMillisecond)->Iterations(3);

// Of the text's margin, in the theme's editor.
void holdStepper(benchmark::State& state)
{
    Reader3rdLogic* logic = openWithTheme();
    logic->panel.show(Read3rdPanel::ThemeEdit);
    QTest::qWait(1500);
    QQuickView& window = Library::shared().screen->window();
    // Found by its translated title, so the panel has to be there already, which is what the wait
    // above is for.
    const QQuickItem* row = ViewWindow::find(window.contentItem(), "title", Trans::tr("theme_attr_paddingLeft"));
    if (!row)
        return state.SkipWithError("no stepper");
    // 30 pixels from the row's right end, at half its height. Mouse events take places in the
    // window, so the point is mapped from the row to the scene.
    const QPoint plus = row->mapToScene({row->width() - 30, row->height() / 2}).toPoint();
    const double before = logic->theme.current()->number("global", "paddingLeft", 0);
    measureWork(state, [&] {
        QTest::mousePress(&window, Qt::LeftButton, {}, plus);
        // The button stays down for three seconds while events run, so the stepper can go on
        // counting.
        QTest::qWait(3000);
        QTest::mouseRelease(&window, Qt::LeftButton, {}, plus);
        QTest::qWait(1500);
    });
    // Asks for a rise of 10 or more over all iterations, from 20 to at least 30 for example, so a
    // press beside the button is noticed.
    if (logic->theme.current()->number("global", "paddingLeft", 0) < before + 10)
        state.SkipWithError("the stepper isn't where it was");
    leaveTheme();
}
BENCHMARK(holdStepper)->Unit(benchmark::kMillisecond)->Iterations(3);

// The list of fonts has twenty Chinese ones.
void openPanel(benchmark::State& state)
{
    const QString font = u"/usr/share/fonts/opentype/noto/NotoSerifCJK-Regular.ttc"_qs;
    if (!QFile::exists(font))
        return state.SkipWithError("install fonts-noto-cjk");
    // Links give one font file twenty names without copying it. The function runs once for each
    // panel; where a link exists already, making it fails and the old one stays.
    for (int i = 0; i < 20; ++i)
        QFile::link(font, Folder::font().filePath(u"宋体%1.otf"_qs.arg(i)));
    Reader3rdLogic* logic = openWithTheme();
    const int panel = int(state.range(0));
    state.SetLabel(QMetaEnum::fromType<Read3rdPanel::Panel>().valueToKey(panel));
    logic->themeEditor.setProperty("section", u"global"_qs);
    // The font panel needs an attribute that holds a font; the others get a colour.
    logic->themeEditor.setProperty("attribute", panel == Read3rdPanel::Font ? u"fontFamily"_qs : u"backgroundColor"_qs);
    // Showing the panel and going back are both measured, each with a wait for the work it sets
    // off.
    measureWork(state, [&] {
        logic->panel.show(panel);
        QTest::qWait(2500);
        logic->panel.home();
        QTest::qWait(500);
    });
    leaveTheme();
}
// Takes every number from Menu to Light, so each of them has to be a panel.
BENCHMARK(openPanel)->DenseRange(Read3rdPanel::Menu, Read3rdPanel::Light)->Unit(benchmark::kMillisecond)->Iterations(3);

// What stands in the reader's search for a book, run by itself.
double bareSearch(const QString& bookUrl, const QString& query)
{
    sqlite3* database = nullptr;
    sqlite3_stmt* statement = nullptr;
    sqlite3_open(Folder::content().filePath("content.sqlite").toUtf8(), &database);
    // ?1 is the word itself, ?2 the book and ?3 the pattern for LIKE. An excerpt starts ten
    // characters before the hit, but not before the first: a hit at 50 gives 40, one at 5 gives 1.
    // Its length is 30 plus that of the word, so 36 for 第2999回.
    sqlite3_prepare_v2(database, R"(
        SELECT url, title, pure_title, book_url, INSTR(content, ?1) AS pos, INSTR(pure_content, ?1) AS pure_pos,
            SUBSTR(content, MAX(INSTR(content, ?1) - 10, 1), 30 + LENGTH(?1)),
            SUBSTR(pure_content, MAX(INSTR(pure_content, ?1) - 10, 1), 30 + LENGTH(?1))
        FROM chapter_contents WHERE book_url = ?2 AND (pure_content LIKE ?3 OR content LIKE ?3))",
        -1, &statement, nullptr);
    // SQLITE_STATIC makes SQLite use these bytes without a copy, so the array has to live until
    // the last step. Parameters count from 1, hence i + 1 below.
    const QByteArray values[] {query.toUtf8(), bookUrl.toUtf8(), '%' + query.toUtf8() + '%'};
    for (int i = 0; i < 3; ++i)
        sqlite3_bind_text(statement, i + 1, values[i].data(), int(values[i].size()), SQLITE_STATIC);
    // Started after preparing and binding, so the time is that of the steps and of reading the
    // first excerpt, column 6 counted from 0.
    QElapsedTimer timer;
    timer.start();
    while (sqlite3_step(statement) == SQLITE_ROW)
        benchmark::DoNotOptimize(sqlite3_column_text(statement, 6));
    const double time = milliseconds(timer);
    // A connection doesn't close while it has an open statement, so this comes first.
    sqlite3_finalize(statement);
    sqlite3_close(database);
    return time;
}

// Five searches of a novel of ten million characters, typed one after another. `ratio` is the time until the last one's hits
// are there, beside that of its bare SQL.
void searchNovel(benchmark::State& state)
{
    const Library& library = Library::shared();
    const QString url = u"https://127.0.0.1:1/long"_qs;
    // Static, so both runs search the same stored book: 3,000 chapters of some 3,300 characters.
    static const BookPtr book = [&] {
        QStringList texts;
        for (int chapter = 1; chapter <= 3000; ++chapter)
            texts.append(chapterText(chapter).join('\n'));
        return ReadingScreen::stored(url, texts);
    }();
    Reader3rdLogic* logic = library.screen->open(book);
    QTest::qWait(3000);
    // The first ones stand in every chapter, and the last one may.
    const bool isRare = state.range(0) == 0;
    state.SetLabel(isRare ? "in one chapter" : "in each chapter");
    // Each of the first four adds a character, as typing does. The last one is found in chapter
    // 2999 alone or, in the other run, in all of them.
    const QStringList queries {u"第"_qs, u"第2"_qs, u"第29"_qs, u"第299"_qs, isRare ? u"第2999回"_qs : u"却说"_qs};
    double own = 0, bare = 0, worked = 0;
    for (auto _ : state) {
        bare += bareSearch(url, queries.last());
        // Clears the last iteration's hits, whose number would otherwise end the wait below at
        // once.
        logic->fts.searchFor({});
        Pulse pulse;
        QElapsedTimer timer;
        timer.start();
        for (const QString& query : queries) {
            // Restarted for each query, so the time counts from the last one. Whatever the earlier
            // four still hold up falls into it.
            timer.restart();
            logic->fts.searchFor(query);
        }
        // For the rare word a count of 1 can't come from the query before it: 第299 stands in
        // eleven chapters, 299 and 2990 to 2999.
        while (logic->fts.list()->count() != (isRare ? 1 : book->totalChapterNum))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        const double time = milliseconds(timer);
        own += time;
        worked = std::max(worked, pulse.longestWork());
        state.SetIterationTime(time / 1000);
    }
    state.counters["ratio"] = own / bare;
    state.counters["worked_ms"] = worked;
    library.screen->leave();
}
BENCHMARK(searchNovel)->DenseRange(0, 1)->Unit(benchmark::kMillisecond)->Iterations(10)->UseManualTime();

}
