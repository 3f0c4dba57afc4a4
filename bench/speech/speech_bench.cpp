// From a novel to a voice. `held_ms` and `worked_ms` tell how long the interface thread was held at most.
// NOVEL=path reads a real one in place of made-up dialogue.
#include "../books/own_library.h"
#include "books/book_on_read.h"
#include "books/txt/book_on_txt.h"
#include "net/http_client.h"
#include "script/js_engine.h"
#include "speech/speech_voices.h"
#include "speech/spoken_chapter.h"
#include "speech/tts_service.h"
#include "support/sound.h"
#include "support/test_site.h"

#include <mutex>

using namespace reader;

namespace {

QString madeUpNovel()
{
    const QString path = Folder::temp().filePath(QStringLiteral("novel.txt"));
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        qFatal("can't write the novel");
    for (int chapter = 1; chapter <= 10; ++chapter) {
        file.write(u"第%1章 夜话\n"_qs.arg(chapter).toUtf8());
        for (int i = 0; i < 400; ++i)
            file.write(u"　　李婷听了，低头想了%1回，笑道：“这话不差。”张伟又道：“明日再来，如何？”\n"_qs.arg(i).toUtf8());
    }
    return path;
}

BookPtr storedNovel()
{
    openOwnLibrary();
    static std::once_flag scripts;
    std::call_once(scripts, [] { JsEngine::loadPresetJs(); });
    const QString path = qEnvironmentVariable("NOVEL", madeUpNovel());
    const BookPtr book = bookFromTxt(path);
    book->bookUrl = book->origin = QStringLiteral("novel.txt");
    QFile::copy(path, Folder::book().filePath(book->bookUrl));
    await(Dbm::book().add(book));
    await(BookOnRead::api_getChapters(book));
    return book;
}

// The longest chapter, with a voice for each of the usual roles.
void cutChapter(benchmark::State& state)
{
    const BookPtr book = storedNovel();
    int longest = 0;
    for (int i = 0; i < book->chapters.size(); ++i) {
        const auto length = [&](int index) { return book->chapters[index]->end - book->chapters[index]->start; };
        longest = length(i) > length(longest) ? i : longest;
    }
    QList<RoleRule> rules = RoleRule::defaults();
    for (RoleRule& rule : rules)
        rule.speakerId = rule.id;
    await(BookOnRead::api_getChapterContent(book, book->chapters[longest]));
    const Pulse pulse;
    for (auto _ : state) {
        const auto chapter = await(SpokenChapter::load(book, longest, rules, false));
        state.counters["characters"] = double(chapter->text.size());
        state.counters["pieces"] = double(chapter->fragments.size());
    }
    state.counters["held_ms"] = pulse.longest();
    state.counters["worked_ms"] = pulse.longestWork();
}
BENCHMARK(cutChapter)->Unit(benchmark::kMillisecond);

// From the press to the first request at the voice's service. The chapter's text is stored.
void playToRequest(benchmark::State& state)
{
    const BookPtr book = storedNovel();
    AudioPlayer::output = QStringLiteral("null");
    TestSite site;
    std::atomic<qint64> asked = 0;
    QElapsedTimer clock;
    clock.start();
    site.on("/say", [&](const TestSite::Request&) {
        qint64 none = 0;
        asked.compare_exchange_strong(none, clock.nsecsElapsed());
        return TestSite::Answer(toneOf(0.2), "audio/wav");
    });
    TtsVoice voice = TtsVoice::ofApi(TtsApi::http);
    voice.name = QStringLiteral("voice");
    // The program has made requests before.
    await(http::send({.url = site.url("/")}));
    double worked = 0;
    for (auto _ : state) {
        // Another voice each time: no sound is kept, and its scripts start anew.
        voice.url = site.url("/say?text={{speakText}}&i=") + QString::number(clock.nsecsElapsed());
        await(SpeechVoices::choose(await(SpeechVoices::save(voice, true))));
        await(BookOnRead::api_getChapterContent(book, book->chapters[5]));
        TtsService service;
        const Pulse pulse;
        asked = 0;
        book->durChapterIndex = 5;
        const qint64 start = clock.nsecsElapsed();
        const auto reading = share<void>(service.readBook(book, 0));
        while (asked == 0)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        state.SetIterationTime(double(asked - start) / 1e9);
        worked = std::max(worked, pulse.longestWork());
        service.stop();
    }
    state.counters["worked_ms"] = worked;
}
BENCHMARK(playToRequest)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(10);

}
