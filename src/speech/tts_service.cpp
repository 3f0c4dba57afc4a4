#include "speech/tts_service.h"

#include "base/events.h"
#include "books/book_on_read.h"
#include "books/reader_line.h"
#include "model/tts_provider.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"

#include <QTimer>

namespace reader {

// For now a silent voice that takes as long as a real one.
class SpeechPlayback {
public:
    BookPtr book;
    TtsService::State state = TtsService::State::stopped;
    int index = -1;
    QStringList paragraphs;
    int paragraph = 0;
    int sleepLeft = 0;
    QString tried;
    QTimer clock;

    double progress() const
    {
        qsizetype before = 0, all = 0;
        for (int i = 0; i < paragraphs.size(); ++i) {
            before += i < paragraph ? paragraphs[i].size() + 1 : 0;
            all += paragraphs[i].size() + 1;
        }
        return all > 0 ? double(before) / all : 0;
    }
};

TtsService& TtsService::shared()
{
    static TtsService service;
    return service;
}

TtsService::TtsService() : m_playback(std::make_unique<SpeechPlayback>())
{
    connect(&m_playback->clock, &QTimer::timeout, this, [this] {
        if (!isPlaying())
            return;
        if (m_playback->paragraph + 1 < m_playback->paragraphs.size()) {
            toParagraph(m_playback->paragraph + 1);
        } else {
            nextChapter();
        }
    });
    m_playback->clock.start(3000);
}

TtsService::~TtsService() = default;

Task<> TtsService::readBook(BookPtr book, std::optional<double> percent)
{
    if (book->bookUrl == bookUrl() && isPlaying())
        co_return;
    const BookPtr copy = book->copyWith();
    copy->chapters = co_await BookOnRead::api_getChapters(copy);
    m_playback->book = copy;
    m_playback->state = State::playing;
    emit bookChanged();
    emit stateChanged();
    toChapterAt(
        int(std::clamp<qint64>(copy->durChapterIndex, 0, std::max<qint64>(copy->chapters.size() - 1, 0))), percent.value_or(0));
}

Task<> TtsService::resumeLast() { co_return; }

void TtsService::play()
{
    if (state() != State::paused)
        return;
    m_playback->state = State::playing;
    emit stateChanged();
}

void TtsService::pause()
{
    if (state() != State::playing)
        return;
    m_playback->state = State::paused;
    emit stateChanged();
}

void TtsService::toggle() { isPlaying() ? pause() : play(); }

void TtsService::stop()
{
    m_playback->book.reset();
    m_playback->state = State::stopped;
    m_playback->index = -1;
    m_playback->paragraphs.clear();
    emit bookChanged();
    emit stateChanged();
    emit chapterChanged();
    Event::bus().fire(TtsEvent {});
}

Task<> TtsService::toChapter(ChapterPtr chapter)
{
    if (const qint64 place = m_playback->book ? BookOnRead::placeOf(*m_playback->book, chapter->url) : -1; place >= 0)
        toChapterAt(int(place));
    co_return;
}

void TtsService::toChapterAt(int index, double progress)
{
    if (index < 0 || index >= chapterCount())
        return;
    const auto load = [](TtsService* self, int index, double progress) -> Task<> {
        const ChapterPtr chapter
            = co_await BookOnRead::api_getChapterContent(self->m_playback->book, self->m_playback->book->chapters[index]);
        QStringList paragraphs;
        for (const ReaderLine& line : ReaderUtils::generateLines(chapter->showTitle(), chapter->showContent(), false))
            paragraphs += line.text.chopped(1);
        self->m_playback->index = index;
        self->m_playback->paragraphs = paragraphs;
        emit self->chapterChanged();
        self->seek(progress);
    };
    start(load(this, index, progress), QStringLiteral("read a chapter aloud"));
}

void TtsService::nextChapter() { toChapterAt(chapterIndex() + 1); }
void TtsService::previousChapter() { toChapterAt(chapterIndex() - 1); }
void TtsService::seek(double progress) { toParagraph(int(progress * m_playback->paragraphs.size())); }

void TtsService::toParagraph(int index)
{
    if (index < 0 || index >= m_playback->paragraphs.size())
        return;
    m_playback->paragraph = index;
    emit placeChanged();
    Event::bus().fire(TtsEvent {chapter()->url, progress()});
}

void TtsService::skip(int seconds) { toParagraph(m_playback->paragraph + (seconds > 0 ? 1 : -1)); }

void TtsService::sleepIn(int seconds)
{
    m_playback->sleepLeft = seconds;
    emit sleepChanged();
}

Task<> TtsService::setAudioOutput(bool useSpeaker) { co_await PrefsReadControl::useSpeaker.set(useSpeaker); }
void TtsService::measure() { }

Task<> TtsService::tryVoice(TtsVoice voice)
{
    m_playback->tried = voice.id;
    emit trialChanged();
    co_await sleepFor(std::chrono::seconds(2));
    stopTrial();
}

void TtsService::stopTrial()
{
    m_playback->tried.clear();
    emit trialChanged();
}

BookPtr TtsService::book() const { return m_playback->book; }
QString TtsService::bookUrl() const { return book() ? book()->bookUrl : QString(); }
QString TtsService::bookName() const { return book() ? book()->name : QString(); }
bool TtsService::isAudioBook() const { return book() && book()->type == BookType::audio; }
int TtsService::chapterCount() const { return book() ? int(book()->chapters.size()) : 0; }
TtsService::State TtsService::state() const { return m_playback->state; }
bool TtsService::isWaiting() const { return false; }
ChapterPtr TtsService::chapter() const { return book() ? book()->chapters.value(m_playback->index) : nullptr; }
int TtsService::chapterIndex() const { return m_playback->index; }
QString TtsService::chapterTitle() const { return chapter() ? chapter()->showTitle() : QString(); }
QStringList TtsService::paragraphs() const { return m_playback->paragraphs; }
double TtsService::progress() const { return m_playback->progress(); }
int TtsService::paragraph() const { return m_playback->paragraph; }
QString TtsService::spokenText() const { return paragraphs().value(paragraph()); }
int TtsService::position() const { return 0; }
int TtsService::duration() const { return 0; }
int TtsService::sleepLeft() const { return m_playback->sleepLeft; }
QString TtsService::triedVoice() const { return m_playback->tried; }
double TtsService::loudness() const { return 0; }

}
