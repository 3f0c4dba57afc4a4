// From a file to a chapter's clean text. `held_ms` and `worked_ms` tell how long the interface thread was held at most.
#include "base/charset.h"
#include "base/file_ext.h"
#include "books/book_on_read.h"
#include "books/simple_open_cc.h"
#include "own_library.h"
#include "settings/prefs_read_control.h"
#include "store/book_dbm.h"
#include "store/chapter_content_dbm.h"
#include "store/library.h"
#include "store/replace_rule_dbm.h"
#include "support/outcome.h"
#include "support/pulse.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>

using namespace reader;

namespace {

// Two wide spaces, 40 to 159 characters and a line end.
QString paragraph(QRandomGenerator& random)
{
    static const QString characters = QStringLiteral("的一是了我不人在他有这个上们来到时大地为子中你说生国年着就那和要她出也得里"
                                                     "后自以会家可下而过天去能对小多然于心学么之都好看起"
                                                     "发当没成只如事把还用第样道想作种开美总从无情己面最女但现前些所同日手又行意"
                                                     "动方期它头经长儿回位分爱老因很给名法间斯知世什两次使");
    QString text = u"　　"_qs;
    // `i` counts down, so the marks fall where it is 27, 14 and 1, for example. Below 13 that is
    // just the last place, which gets the full stop; the others get commas.
    for (int i = 40 + random.bounded(120); i > 0; --i)
        text += i % 13 == 1 ? (i < 13 ? u'。' : u'，') : characters[random.bounded(int(characters.size()))];
    return text + u"\r\n"_qs;
}

QString chapterText(QRandomGenerator& random)
{
    QString text;
    // Whole paragraphs are added until 3,000 is reached, so a chapter ends at most one paragraph
    // beyond that.
    while (text.size() < 3000)
        text += paragraph(random);
    return text;
}

// 20 MB in GB 18030, with some 3,300 chapters.
BookPtr makeNovel()
{
    // A fixed seed gives the same novel in every run, which keeps results comparable.
    QRandomGenerator random(7);
    QString text = u"书名\r\n"_qs;
    // `size` counts UTF-16 units. Nearly all of these characters take two bytes in GB 18030, so
    // ten million of them make the 20 MB.
    for (int number = 1; text.size() < 10'000'000; ++number)
        text += u"第%1章 回家"_qs.arg(number) + u"\r\n"_qs + chapterText(random);
    QFile file(Folder::book().filePath(QStringLiteral("novel.txt")));
    if (!file.open(QIODevice::WriteOnly) || file.write(charset::encode(text, QStringLiteral("gb18030"))) < 0)
        qFatal("can't write the novel");
    BookFields book;
    // The name is relative to the folder of books; `openNovel` joins the two again to read the
    // file by itself.
    book.bookUrl = book.origin = QStringLiteral("novel.txt");
    book.name = QStringLiteral("novel");
    return std::make_shared<Book>(book);
}

// The parameters are copies, so the book stays alive while the coroutine is suspended and the
// timer keeps the start it had at the call. `time` is a bare pointer: what it points to must
// outlive the coroutine. The book must have at least one chapter.
Task<> readFirst(BookPtr book, QElapsedTimer timer, double* time)
{
    co_await BookOnRead::api_getChapterContent(book, book->chapters.first());
    *time += milliseconds(timer);
}

// `ratio` compares the time to the first event that brings chapters with reading and decoding the file alone. `text_ms` is
// the time to the first chapter's text.
void openNovel(benchmark::State& state)
{
    openOwnLibrary();
    // The file is written once. Each iteration makes a new book from these fields, so it starts
    // without the chapters that the last one loaded.
    const BookFields novel = *makeNovel();
    double alone = 0;
    double first = 0;
    double text = 0;
    double held = 0;
    double worked = 0;
    for (auto _ : state) {
        emptyLibrary();
        const auto book = std::make_shared<Book>(novel);
        await(Dbm::book().add(book));
        QElapsedTimer timer;
        timer.start();
        // Reading and decoding alone, as the measure for `ratio`. The result goes to DoNotOptimize
        // so that the compiler can't drop the work.
        benchmark::DoNotOptimize(FileExt::readText(Folder::book().filePath(novel.bookUrl)));
        alone += milliseconds(timer);

        double shown = 0;
        // The event may come more than once. Lists below 3,000 chapters are passed over, and once
        // `shown` is set later events change nothing, so the time is that of the first nearly full
        // list.
        const Subscription listening = BookOnRead::onToc([&](const QString&) {
            if (shown > 0 || book->chapters.size() < 3000)
                return;
            shown = milliseconds(timer);
            readFirst(book, timer, &text);
        });
        // The callback reads this same timer, so it has to be restarted after the measurement of
        // the file alone and before the chapters are asked for.
        timer.start();
        const Pulse pulse;
        await(BookOnRead::api_getChapters(book));
        // Manual time is in seconds. What is reported ends with the chapters' arrival, not with
        // the end of `api_getChapters`.
        state.SetIterationTime(shown / 1000);
        first += shown;
        held = std::max(held, pulse.longest());
        worked = std::max(worked, pulse.longestWork());
        if (shown == 0)
            state.SkipWithError("no chapters");
    }
    state.counters["ratio"] = first / alone;
    state.counters["alone_ms"] = alone / double(state.iterations());
    state.counters["text_ms"] = text / double(state.iterations());
    state.counters["held_ms"] = held;
    state.counters["worked_ms"] = worked;
}
BENCHMARK(openNovel)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

// A stored chapter with 50 rules that find something in it.
void openStoredChapter(benchmark::State& state)
{
    openOwnLibrary();
    QList<ReplaceRule> rules;
    for (int i = 0; i < 50; ++i) {
        ReplaceRule rule;
        // Rule 10, for example, reads [10一-二].{0,3}[，。]: a 1, a 0 or a character from 一 to 二 in
        // Unicode order, then up to three more, then a comma or full stop.
        rule.pattern = i % 2 ? u"(的|了)第%1*章"_qs.arg(i) : u"[%1一-二].{0,3}[，。]"_qs.arg(i);
        rule.replacement = u"$1"_qs;
        rule.isEnabled = rule.isRegex = true;
        rules.append(rule);
    }
    await(Dbm::replaceRule().upsertAll(rules));
    BookFields fields;
    fields.bookUrl = QStringLiteral("https://a.b/1");
    fields.origin = QStringLiteral("https://a.b");
    const auto book = std::make_shared<Book>(fields);
    await(Dbm::book().add(book));
    QRandomGenerator random(7);
    const ChapterContent content {.url = "1", .bookUrl = fields.bookUrl, .title = "第一章", .content = chapterText(random)};
    // Its result isn't used. Whatever a first call has to set up is done here, outside the
    // measured time.
    await(BookOnRead::api_getChapterContent(book, std::make_shared<Chapter>(), true));
    for (auto _ : state) {
        // Holds the raw text without a clean one, and is written again before the timer starts.
        // The chapter below is new as well, so no clean text is carried over in it from the last
        // iteration.
        await(Dbm::content().upsert(content));
        const auto chapter = std::make_shared<Chapter>(ChapterFields {.url = "1", .bookUrl = fields.bookUrl, .isGain = 1});
        QElapsedTimer timer;
        timer.start();
        await(BookOnRead::api_getChapterContent(book, chapter));
        state.SetIterationTime(milliseconds(timer) / 1000);
        if (chapter->pureContent.value_or(QString()).isEmpty())
            state.SkipWithError("no text");
    }
}
BENCHMARK(openStoredChapter)->Unit(benchmark::kMillisecond)->UseManualTime();

// `ratio` compares with the command `opencc`, which reads and writes files; that is in our time too.
void convertNovel(benchmark::State& state)
{
    openOwnLibrary();
    // Awaited before the loop, so its cost isn't in our time.
    await(SimpleOpenCC::init());
    QRandomGenerator random(7);
    QString text;
    while (text.size() < 10'000'000)
        text += chapterText(random);
    const QTemporaryDir folder;
    const QString input = folder.filePath("in");
    const QString output = folder.filePath("out");
    const auto write = [](const QString& path, const QString& text) {
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) > 0;
    };
    write(input, text);

    double command = 0;
    double own = 0;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        // Anything but 0 counts as a failure: a program that isn't installed, one that crashes and
        // one that reports an error.
        if (QProcess::execute("opencc", {"-c", "s2t", "-i", input, "-o", output}) != 0)
            return state.SkipWithError("install opencc to compare with it");
        command += milliseconds(timer);
        timer.start();
        // Reads the input and writes the output within the timed part, since the command has to do
        // both too.
        write(output, SimpleOpenCC::simplifiedToTraditional(FileExt::readText(input)));
        const double time = milliseconds(timer);
        own += time;
        state.SetIterationTime(time / 1000);
    }
    state.counters["ratio"] = own / command;
}
BENCHMARK(convertNovel)->Unit(benchmark::kMillisecond)->Iterations(3)->UseManualTime();

}
