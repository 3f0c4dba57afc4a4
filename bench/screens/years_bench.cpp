// Long jobs over a library of years: 2,200 books of a site, every twentieth with 2,000 chapters. `longest ms` is the longest
// step on the interface thread while the shelf is open, `MB` what the program holds when the job's memory was given back.
#include "books/book_on_read.h"
#include "books/cache_book_service.h"
#include "books/import/file_import.h"
#include "screens/shelf/shelf_logic.h"
#include "store/book_source_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/chapter_dbm.h"
#include "support/fake_screen.h"
#include "support/sample_library.h"
#include "support/source_list.h"
#include "support/stepped_window.h"
#include "support/test_site.h"

#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include <unistd.h>

using namespace reader;

namespace {

constexpr int bookCount = 2200;
// The first 300 books have their texts stored, for the export. The caching takes its books from
// behind them.
constexpr int cachedBooks = 300;

// Books 7, 27, 47 and so on have 2,000 chapters, the others 60 to 220: book 10 gives 60 + 1 * 20 =
// 80. The site and the store both go by this, so they agree on every book.
int chaptersOf(int book) { return book % 20 == 7 ? 2000 : 60 + book % 9 * 20; }

// Builds the library, the site that serves it and the open shelf at the first use, outside the
// timed loops, and then shares them among the benchmarks. What one job changes, the next one
// finds.
class Years {
public:
    static Years& shared()
    {
        // Never deleted: the site's handler keeps `this`, and jobs may ask the site until the
        // program ends.
        static auto* const years = new Years;
        return *years;
    }

    QList<BookPtr> books;
    QTemporaryDir folder;
    FakeScreen& screen = FakeScreen::install();

private:
    Years()
    {
        SteppedWindow& window = SteppedWindow::shared();
        m_site.onOthers([this](const TestSite::Request& request) {
            // The path /27 is book 27 and gives its table of contents. With a query, as in /27?3,
            // it is a chapter, and each chapter has the same text.
            const int book = request.path.mid(1).toInt();
            if (!request.query.isEmpty())
                return TestSite::Answer("<p>" + m_text.toUtf8() + "</p>");
            // The links are only a query and resolve against the book's page, to /27?3 for
            // example. `addChapters` writes the same addresses, so chapters read from the site
            // match those in the store.
            QByteArray page = "<h1>书</h1>";
            // One more than the library knows.
            for (int i = 1; i <= chaptersOf(book) + 1; ++i)
                page += "<li><a href='?" + QByteArray::number(i) + "'>第" + QByteArray::number(i) + "章 风起</a></li>";
            return TestSite::Answer(page);
        });
        BookSourceFields source;
        source.bookSourceUrl = m_site.url();
        // These rules fit the pages made above: an `li` for each chapter, its `a` for title and
        // address, a `p` for the text. Change them together.
        source.ruleToc = {.chapterList = "li", .chapterName = "a@text", .chapterUrl = "a@href"};
        source.ruleContent.content = "p@text";
        await(Dbm::bookSource().upsertAll({source}));
        QList<ChapterPtr> chapters;
        for (int i = 0; i < bookCount; ++i) {
            const BookPtr book = sampleBook(i);
            book->bookUrl = m_site.url('/' + QString::number(i));
            // The same address as the source's, which ties the book to it.
            book->origin = m_site.url();
            book->totalChapterNum = chaptersOf(i);
            books += book;
            addChapters(*book, chapters, i < cachedBooks);
            // Writes in batches, so that the chapters of all books aren't held at once. A book
            // adds at most 2,000, so a batch stays within 32,000. The last book writes whatever is
            // left, and `exchange` leaves the list empty for the next batch.
            if (chapters.size() > 30'000 || i + 1 == bookCount)
                await(Dbm::chapter().upsertAll(std::exchange(chapters, {})));
        }
        await(Dbm::book().upsertAll(books));
        // Opened only after everything is stored, so the shelf loads the whole library at once.
        Navigator::shared().open(QStringLiteral("/shelf"));
        while (Logic::find<ShelfLogic>()->isLoading())
            window.step();
        window.settle();
    }

    void addChapters(const Book& book, QList<ChapterPtr>& chapters, bool isCached) const
    {
        QList<ChapterContent> texts;
        for (qint64 i = 1; i <= book.totalChapterNum; ++i) {
            const auto chapter = std::make_shared<Chapter>();
            chapter->bookUrl = book.bookUrl;
            chapter->url = book.bookUrl + '?' + QString::number(i);
            chapter->title = u"第%1章 风起"_qs.arg(i);
            // Addresses and titles count from 1, the index from 0: chapter ?1 has index 0.
            chapter->index = i - 1;
            chapter->isGain = isCached;
            chapters += chapter;
            if (isCached)
                texts.append({.url = chapter->url, .bookUrl = book.bookUrl, .title = chapter->title, .content = m_text});
        }
        await(Dbm::content().upsertAll(texts));
    }

    // A line of 30 characters, 80 times: 2,400 characters a chapter.
    const QString m_text = QStringLiteral("却说那人听了，点头不语。半晌方道：“你既来了，便是有缘。”\n").repeated(80);
    TestSite m_site;
};

double megabytes()
{
    QFile file(QStringLiteral("/proc/self/statm"));
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    // The second field is the resident memory in pages: 51,200 pages of 4,096 bytes give 200.
    // Where the file can't be opened the result is 0.
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// From the beginning of a job to its end.
void follow(benchmark::State& state, const std::function<void()>& begin, const std::function<bool()>& hasEnded)
{
    SteppedWindow& window = SteppedWindow::shared();
    double longest = 0;
    for (auto _ : state) {
        // The first step starts the job and counts like the others. The end is looked for after
        // each run of 50 ms, so the job's time is rounded up by about as much.
        longest = std::max(longest, window.step(begin));
        while (!hasEnded())
            longest = std::max(longest, window.run(std::chrono::milliseconds(50)));
    }
    // The frames after the job count for the longest step but not for its time. The memory is read
    // after them, when the job has let go of its own.
    state.counters["longest ms"] = std::max(longest, window.settle());
    state.counters["MB"] = megabytes();
}

// For jobs that would go on for minutes.
std::function<bool()> after(std::chrono::seconds time)
{
    // The time runs from this call, shortly before the job begins. The job itself goes on when it
    // is over, so the caller has to stop it.
    return [end = QDeadlineTimer(time)] { return end.hasExpired(); };
}

void exportingBooks(benchmark::State& state)
{
    Years& years = Years::shared();
    // The export asks where to save, and the fake screen answers, so both values must be set
    // before the job starts.
    years.screen.answer = 1;
    years.screen.target = years.folder.filePath(QStringLiteral("books.zip"));
    follow(
        state, [&] { start(BookOnRead::exports(years.books.first(cachedBooks)), QStringLiteral("exporting")); },
        [] { return !BookOnRead::exportJob().isRunning(); });
    // An export that failed at once would otherwise pass for a very fast one.
    if (!QFile::exists(years.screen.target))
        state.SkipWithError("nothing was exported");
}
BENCHMARK(exportingBooks)->Unit(benchmark::kMillisecond)->Iterations(1);

void cachingBooks(benchmark::State& state)
{
    // Books 300 to 499, none with stored texts, so their chapters have to come from the site.
    const QList<BookPtr> books = Years::shared().books.sliced(cachedBooks, 200);
    auto& service = CacheBookService::shared();
    follow(state, [&] { start(service.cacheAll(books), QStringLiteral("caching")); }, after(std::chrono::seconds(20)));
    // Twenty seconds end the measuring, not the caching, which would go on into the next
    // benchmark.
    for (const BookPtr& book : books)
        service.pause(book->bookUrl);
}
BENCHMARK(cachingBooks)->Unit(benchmark::kMillisecond)->Iterations(1);

void importingSources(benchmark::State& state)
{
    const QString path = Years::shared().folder.filePath(QStringLiteral("sources.json"));
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(sourceList()) < 0)
        return state.SkipWithError("the list can't be written");
    // Closing writes out what is still buffered, before the import opens the file by its path.
    file.close();
    // Empty until the first step starts the import. `follow` asks for the end only after that
    // step, so there is a value by then.
    std::optional<Deferred<QList<ImportResult>>> results;
    follow(state, [&] { results = share(FileImport::dealFiles({path})); }, [&] { return results->isDone(); });
}
BENCHMARK(importingSources)->Unit(benchmark::kMillisecond)->Iterations(1);

void updatingTheShelf(benchmark::State& state)
{
    // Called for its effect: it opens the shelf, without which there would be no logic to find.
    Years::shared();
    ShelfLogic& shelf = *Logic::find<ShelfLogic>();
    follow(state, [&] { shelf.update(); }, after(std::chrono::seconds(30)));
    // The shelf has more to update than 30 seconds allow, so a job that has ended by now didn't do
    // its work.
    if (!shelf.updater()->isRunning())
        state.SkipWithError("the shelf isn't being updated");
    shelf.updater()->job()->close();
}
BENCHMARK(updatingTheShelf)->Unit(benchmark::kMillisecond)->Iterations(1);

}
