/*
 * Reads a book aloud from a given place to its end. A coroutine, run(), goes from piece to piece:
 * a piece is spoken by the system's voice, or its sound is fetched and given to the player, and
 * while it is heard prepare() queues the next one behind it. Each new start ends the Run before
 * it. Coroutines may outlast that, so they look at isActive after waiting, before they touch the
 * object again. When a role's voice fails the narrator takes over for that chapter; when the
 * narrator fails, the reading ends with failed().
 */
#include "speech/text_reading.h"

#include "base/connectivity_manager.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "net/http_client.h"
#include "rules/source_hosts.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/audio_proxy.h"
#include "speech/busy_services.h"
#include "speech/sound_files.h"
#include "speech/speech_cast.h"
#include "speech/system_speech.h"

namespace reader {

namespace {

using namespace std::chrono_literals;

// So much is fetched ahead: enough for a service that takes as long as its sentence lasts.
constexpr qsizetype kFetchedCharacters = 120;
// Also decides when the next chapter is loaded: in a chapter of 12 fragments from place 7 on, when
// 5 are left with the present one.
constexpr int kFetchedPieces = 5;
// A lost network doesn't always look like one to the desktop.
constexpr auto kRetry = 2s;
// So many times a chapter is asked for, and for so long the sound of a sentence.
constexpr int kAttempts = 3;
constexpr auto kPatience = 5min;
// A voice that hasn't answered yet may have an address that is dead, and for a role's the narrator can speak.
constexpr auto kShortPatience = 20s;

// A kind that isn't named here counts as a lost network and is tried again.
bool isLostNetwork(HttpErrorKind kind)
{
    return kind != HttpErrorKind::badResponse && kind != HttpErrorKind::cancel && kind != HttpErrorKind::badCertificate
        && kind != HttpErrorKind::unknown && kind != HttpErrorKind::tooLarge && kind != HttpErrorKind::localNetwork;
}

// How long to wait for the next try; none when that wouldn't help.
std::optional<std::chrono::milliseconds> pauseAfter(const HttpError& problem, const Speaker& speaker)
{
    // Comes first, so that a busy service sets the pause itself instead of getting the fixed one.
    if (BusyServices::isBusy(problem))
        return BusyServices::timeLeft(*speaker.engine, speaker.voice);
    return isLostNetwork(problem.kind) ? std::optional<std::chrono::milliseconds>(kRetry) : std::nullopt;
}

// True when the desktop said meanwhile that there was no network.
Task<bool> waitForNetwork(std::chrono::milliseconds pause = kRetry)
{
    co_await sleepFor(pause);
    // Looked at after the pause, so that a loss which the desktop notices only during it is seen
    // as well.
    const bool wasLost = !ConnectivityManager::instance().isOnline();
    co_await ConnectivityManager::instance().waitUntilOnline();
    co_return wasLost;
}

}

// One uninterrupted stretch of reading. While it is active its object lives.
struct TextReading::Run {
    // A sound that the player has.
    struct Sound {
        QString name;
        // Copies of a Sound share these two: run() waits on its own copy while the player's
        // signals resolve the one in playing.
        Deferred<> began;
        // An empty text when the sound was played or the run has ended, otherwise the player's
        // error.
        Deferred<QString> ended;
    };

    bool isActive = true;
    // Set by an error of the player. From then on nothing is queued or reported as heard in this
    // run; run() starts another.
    bool hasFailed = false;
    bool hasSaidSlow = false;
    SpeechCast cast;
    SoundFetcher sounds;
    // Shared by all who wait for a chapter, so the reading joins a load that was begun ahead.
    // chapterAt() takes out those that gave null.
    QHash<int, Deferred<SpokenChapterPtr>> chapters;
    // By the player's numbers: the sound that is heard and at most one behind it.
    QHash<int, Sound> playing;
    // The voices, by their ids.
    QSet<QString> answering;

    void end()
    {
        // Comes before the rest, so that a coroutine woken by what follows finds the run over.
        isActive = false;
        sounds.cancel();
        // endRun() has already emptied m_run, so the player's signals no longer reach these
        // sounds; without this run() would wait for them for ever.
        for (const Sound& sound : std::as_const(playing)) {
            sound.began.resolve();
            sound.ended.resolve(QString());
        }
    }
};

TextReading::TextReading(BookPtr book) : m_book(std::move(book))
{
    m_clock.setInterval(300ms);
    m_clock.callOnTimeout(this, &TextReading::report);
    // Numbers that the present run doesn't know are ignored, such as late ones of a run that has
    // ended.
    connect(&m_player, &AudioPlayer::began, this, [this](int sound) {
        if (m_run && m_run->playing.contains(sound))
            m_run->playing[sound].began.resolve();
    });
    connect(&m_player, &AudioPlayer::ended, this, [this](int sound, const QString& error) {
        if (!m_run || !m_run->playing.contains(sound))
            return;
        // Set before began is resolved: run() looks at it right afterwards to tell a sound that is
        // heard from one that failed.
        m_run->hasFailed = m_run->hasFailed || !error.isEmpty();
        // A sound may fail before it is heard, and run() waits for began first.
        m_run->playing[sound].began.resolve();
        m_run->playing[sound].ended.resolve(error);
    });
}

TextReading::~TextReading() { endRun(); }

void TextReading::read(int chapter, double progress)
{
    // Only a call from outside gives failed voices another chance. The restart after a bad sound
    // goes to begin() directly and keeps them out.
    m_failed.clear();
    SourceHosts::openVoices();
    begin(chapter, progress);
}

// Ends the present run and starts one at the given place. m_heard survives only when the place is
// exactly its own start, as in a restart at the same sentence.
void TextReading::begin(int chapter, double progress)
{
    endRun();
    // A skip counts from the sentence that is heard, or was when the user paused.
    if (m_heard && (m_heard->chapter->index != chapter || m_heard->chapter->progressAt(m_heard->fragment.start) != progress))
        m_heard.reset();
    m_run = std::make_shared<Run>();
    // No chapter has this index, so the first piece of a run emits chapterBegan, even in the
    // chapter that was read before.
    m_reportedChapter = -1;
    m_isPaused = false;
    start(run(m_run, chapter, progress), QStringLiteral("read aloud"));
}

void TextReading::endRun()
{
    // Emptied first, so signals that come while the player stops find no run, and a second call
    // does nothing.
    const RunPtr run = std::exchange(m_run, nullptr);
    if (!run)
        return;
    run->end();
    // The system's voice is shared by the whole program, so it is stopped only when this run has
    // used it.
    if (std::exchange(m_isBySystem, false))
        SystemSpeech::shared().stop();
    m_player.stop();
    m_clock.stop();
    setWaiting(false);
}

void TextReading::stop()
{
    // endRun() alone keeps m_heard, from which skip() counts. Without it skip() does nothing.
    endRun();
    m_heard.reset();
}

// Holds the player, or ends the run and keeps m_heard as the place. In the second case resume()
// gives false, and only read() goes on.
void TextReading::pause()
{
    if (!m_run)
        return;
    // The system's voice can't pause, and what isn't heard yet has no place to go on from.
    if (m_isBySystem || isWaiting())
        return endRun();
    m_isPaused = true;
    m_player.setPaused(true);
    m_clock.stop();
}

bool TextReading::resume()
{
    if (!m_run)
        return false;
    m_isPaused = false;
    m_player.setPaused(false);
    m_clock.start();
    return true;
}

// The loop over the pieces. next holds the piece to be said and, if its sound already stands in
// the player, the sound's number. Errors from anywhere inside end in one place at the bottom.
Task<> TextReading::run(RunPtr run, int chapter, double progress)
{
    std::exception_ptr error;
    try {
        setWaiting(true);
        run->cast = co_await SpeechCast::of(m_book);
        if (!run->isActive)
            co_return;
        Upcoming next {co_await pieceAt(run, chapter, progress)};
        while (run->isActive && next.piece) {
            const Piece piece = *next.piece;
            if (speakerOf(*run, piece).engine->speaksItself()) {
                // Looked up while the voice speaks, so that a chapter still to be loaded uses that
                // time.
                const auto behind = share<NextPiece>(pieceBehind(run, piece));
                std::exception_ptr silence;
                try {
                    co_await speakBySystem(run, piece);
                } catch (...) {
                    silence = std::current_exception();
                }
                if (!run->isActive)
                    co_return;
                // After a takeover next stays as it is, and the next round says the same piece
                // with the narrator's voice.
                if (silence)
                    takeOver(*run, piece, silence);
                else
                    next = {co_await behind};
                continue;
            }
            int number = next.sound;
            // Zero when prepare() has queued nothing, as for the first piece of a run or one that
            // follows the system's voice.
            if (number == 0) {
                fetchAhead(run, piece);
                const QString name = co_await soundOf(run, piece);
                if (run->isActive)
                    co_await m_player.ready();
                if (!run->isActive)
                    co_return;
                applyManner();
                number = m_player.play({AudioProxy::urlOf(name)});
                // Entered right after play(), without a wait between, because signals for unknown
                // numbers are ignored.
                run->playing.insert(number, {name, {}, {}});
            }
            const Run::Sound sound = run->playing.value(number);
            co_await sound.began;
            if (!run->isActive)
                co_return;
            if (!run->hasFailed)
                beginPiece(piece);
            // Begun before the wait for the end, so that the next sound can be queued by then. Its
            // result, or its error, is taken only after this sentence.
            const auto upcoming = share<Upcoming>(prepare(run, piece));
            const QString problem = co_await sound.ended;
            if (!run->isActive)
                co_return;
            run->playing.remove(number);
            if (!problem.isEmpty()) {
                qWarning().noquote() << "--> a sound can't be played:" << problem;
                run->sounds.drop(sound.name);
                // Marks the voice before the restart, which then picks the narrator. If it was the
                // narrator's sound this throws, and the run ends with failed().
                takeOver(*run, piece, std::make_exception_ptr(Error(Trans::tr(QStringLiteral("tts_audioError")))));
                // The player has dropped what stood behind it.
                co_return begin(piece.chapter->index, piece.chapter->progressAt(piece.fragment.start));
            }
            if (!upcoming.isDone())
                setWaiting(true);
            next = co_await upcoming;
        }
    } catch (...) {
        error = std::current_exception();
    }
    // Whoever ended the run has tidied up, and the object may be gone, so neither signal is sent.
    if (!run->isActive)
        co_return;
    // Comes before the signals, so that a receiver can call read() at once and its new run isn't
    // ended here.
    endRun();
    if (error)
        emit failed(error);
    else
        emit finished();
}

Speaker TextReading::speakerOf(const Run& run, const Piece& piece) const
{
    const Speaker& speaker = run.cast.speakerOf(piece.fragment);
    // A voice that failed in chapter 7 is replaced there and tried again in chapter 8. The -1 for
    // voices without an entry matches no chapter.
    return m_failed.value(speaker.voice.id, -1) == piece.chapter->index ? run.cast.narrator : speaker;
}

// The narrator says what a role's voice can't. Fails when there is nobody else.
void TextReading::takeOver(const Run& run, const Piece& piece, const std::exception_ptr& error)
{
    // Asked by way of speakerOf(), so once the narrator stands in for a role, the next failure is
    // the narrator's own and throws.
    const TtsVoice voice = speakerOf(run, piece).voice;
    const QString reason = '\n' + Screen::shared().reasonOf(error);
    if (voice.id == run.cast.narrator.voice.id)
        throw Error(voice.showName() + reason);
    // The user is told once for each voice until read() clears the list; a failure in a later
    // chapter only renews the entry.
    if (!m_failed.contains(voice.id))
        Screen::shared().toast(
            Trans::tr(QStringLiteral("tts_role_voiceFailed"), {{"voice", voice.showName()}}) + reason, ToastKind::error);
    m_failed.insert(voice.id, piece.chapter->index);
}

Task<> TextReading::speakBySystem(RunPtr run, Piece piece)
{
    SystemSpeech& system = SystemSpeech::shared();
    m_isBySystem = true;
    // Kept from the start, as the preference may change while the words are spoken and the rate
    // below is divided by it.
    const double speed = PrefsReadControl::speechSpeed();
    const auto begin = connect(&system, &SystemSpeech::began, this, [=, this] { beginPiece(piece); });
    // The signal belongs to the shared speech: a connection left behind would report this piece
    // again when the next one begins.
    const auto cleanUp = qScopeGuard([begin] { disconnect(begin); });
    const TtsVoice voice = speakerOf(*run, piece).voice;
    const bool isSaid = co_await system.say({voice, piece.fragment.text.trimmed(), speed, PrefsReadControl::speechPitch()});
    if (!run->isActive)
        co_return;
    // endRun() ends the run before it stops the voice, so false in an active run means that other
    // words took its place.
    if (!isSaid)
        throw Error(Trans::tr(QStringLiteral("tts_audioError")));
    // Short sentences are mostly silence.
    const double seconds = double(m_sinceBegin.elapsed()) / 1000;
    // The rate is kept for speed 1: 30 characters in 5 s at speed 1.5 give 4, and with 6 from
    // before the mean is 5.
    if (piece.fragment.text.size() > 10 && seconds > 0.5)
        m_charactersPerSecond = (m_charactersPerSecond + double(piece.fragment.text.size()) / seconds / speed) / 2;
}

// Gives the chapter, or null only when the run has ended. Fails when the tries are used up.
Task<SpokenChapterPtr> TextReading::chapterAt(RunPtr run, int index, bool isAhead)
{
    // Held here because the loop loads again after waiting for the network, before it looks at
    // isActive, and the object may be gone by then.
    const BookPtr book = m_book;
    for (int attempt = 1;; ++attempt) {
        if (!run->chapters.contains(index))
            run->chapters.insert(
                index, share<SpokenChapterPtr>(SpokenChapter::load(book, index, run->cast.rules, run->cast.isCustom())));
        const auto chapter = co_await run->chapters.value(index);
        if (chapter || !run->isActive)
            co_return chapter;
        // Otherwise the next round would get the same null from the shared load.
        run->chapters.remove(index);
        // While online, failures 1 and 2 lead to a pause and a new load, failure 3 to api_tryWeb
        // and one last load. Loading ahead gives up at failure 3; the entry is gone then, so the
        // reading itself loads the chapter anew when it gets there.
        if (attempt < kAttempts || !ConnectivityManager::instance().isOnline())
            co_await waitForNetwork();
        else if (attempt == kAttempts && !isAhead)
            co_await BookOnRead::api_tryWeb(book, book->chapters[index]);
        else {
            // It may have another address by now: the next press finds it there.
            if (!isAhead)
                start(BookOnRead::findMoved(book->bookUrl), QStringLiteral("looking for a chapter that has moved"));
            throw Error(Trans::tr(QStringLiteral("empty_message_error")));
        }
    }
}

// Finds the first piece that ends behind the place, passing over empty chapters. Gives none at the
// end of the book or when the run has ended.
Task<TextReading::NextPiece> TextReading::pieceAt(RunPtr run, int index, double progress)
{
    const int count = int(m_book->chapters.size());
    while (index < count) {
        const auto chapter = co_await chapterAt(run, index);
        if (!run->isActive)
            co_return std::nullopt;
        const qsizetype offset = chapter->offsetAt(progress);
        const auto& fragments = chapter->fragments;
        const auto found = std::ranges::find_if(fragments, [&](const TextFragment& fragment) { return fragment.end > offset; });
        if (!chapter->isEmpty && found != fragments.end()) {
            Piece piece {chapter, int(found - fragments.begin()), *found};
            // Exactly there, though it may be within a sentence.
            if (offset > piece.fragment.start) {
                // From offset 18 in a fragment that starts at 10 the first 8 characters are
                // dropped; end stays. This needs the fragment's text to match the chapter's from
                // its start on.
                piece.fragment.text = piece.fragment.text.sliced(offset - piece.fragment.start);
                piece.fragment.start = offset;
            }
            co_return piece;
        }
        ++index;
        progress = 0;
    }
    co_return std::nullopt;
}

Task<TextReading::NextPiece> TextReading::pieceBehind(RunPtr run, Piece piece)
{
    const auto& fragments = piece.chapter->fragments;
    // The next chapter is there before it is needed.
    const int next = piece.chapter->index + 1;
    if (fragments.size() - piece.place <= kFetchedPieces && next < m_book->chapters.size() && !run->chapters.contains(next))
        start(chapterAt(run, next, true), QStringLiteral("load the next chapter"));
    if (piece.place + 1 < fragments.size())
        co_return Piece {piece.chapter, piece.place + 1, fragments[piece.place + 1]};
    // Behind the last chapter pieceAt() finds none, which ends the loop in run().
    co_return co_await pieceAt(run, next, 0);
}

Task<QString> TextReading::soundOf(RunPtr run, Piece piece)
{
    // Runs from the first failure of the present voice; invalid while there is no trouble.
    QElapsedTimer troubled;
    for (;;) {
        // Chosen anew in each round, because takeOver() below may have given the piece to the
        // narrator.
        const Speaker speaker = speakerOf(*run, piece);
        std::exception_ptr error;
        std::optional<std::chrono::milliseconds> pause;
        bool isBroken = false;
        try {
            const QString name = co_await run->sounds.soundOf(speaker.engine, speaker.voice, piece.fragment.text);
            run->answering.insert(speaker.voice.id);
            co_return name;
        } catch (const HttpError& problem) {
            error = std::current_exception();
            pause = pauseAfter(problem, speaker);
            // A narrator that has spoken may be starting anew, or can't say the sentence at all.
            const bool isKnown = speaker.voice.id == run->cast.narrator.voice.id && run->answering.contains(speaker.voice.id);
            // Such a narrator is tried every 2 s, but only with the short patience. Any other
            // voice with this answer has no pause and is given up at once.
            isBroken = !pause && isKnown && problem.response.status >= 500;
            if (isBroken)
                pause = kRetry;
            // The service is there, but busy.
            if (problem.kind == HttpErrorKind::badResponse)
                run->answering.insert(speaker.voice.id);
        } catch (...) {
            // Other errors leave pause empty, so the voice is given up without another try.
            error = std::current_exception();
        }
        // run() ignores this error, as it finds the run over.
        if (!run->isActive)
            throw CancelledError();
        if (!troubled.isValid())
            troubled.start();
        // Asked again after the catch block, which may just have noted that the voice answers.
        const bool isPatient = speaker.voice.id == run->cast.narrator.voice.id && run->answering.contains(speaker.voice.id);
        const std::chrono::milliseconds patience = isPatient && !isBroken ? kPatience : kShortPatience;
        const bool isOnline = ConnectivityManager::instance().isOnline();
        // The coming pause counts, too: 19 s after the first failure a pause of 2 s exceeds a
        // patience of 20 s. Offline the time alone ends nothing.
        if (!pause || (isOnline && std::chrono::milliseconds(troubled.elapsed()) + *pause > patience)) {
            takeOver(*run, piece, error);
            // The narrator starts with its full patience.
            troubled.invalidate();
            continue;
        }
        // Said once in a run, and only when the listener is waiting, not while an earlier sentence
        // is still heard.
        if (isWaiting() && !std::exchange(run->hasSaidSlow, true))
            Screen::shared().toast(Trans::tr(QStringLiteral("tts_audioSlow")));
        // The time without a network isn't the voice's fault.
        if (co_await waitForNetwork(*pause))
            troubled.invalidate();
        if (!run->isActive)
            throw CancelledError();
    }
}

void TextReading::fetchAhead(const RunPtr& run, const Piece& piece)
{
    const auto& fragments = piece.chapter->fragments;
    qsizetype characters = 0;
    // The piece that passes the limit is still fetched: of pieces with 50, 60, 40 and 30
    // characters the first three are, as 110 is below 120 and 150 isn't.
    for (int i = piece.place; i < fragments.size() && i < piece.place + kFetchedPieces && characters < kFetchedCharacters; ++i) {
        // The first piece may be only the rest of a sentence.
        const TextFragment& fragment = i == piece.place ? piece.fragment : fragments[i];
        const Speaker speaker = speakerOf(*run, {piece.chapter, i, fragment});
        if (!speaker.engine->speaksItself())
            run->sounds.soundOf(speaker.engine, speaker.voice, fragment.text);
        characters += fragment.text.size();
    }
}

Task<TextReading::Upcoming> TextReading::prepare(RunPtr run, Piece piece)
{
    Upcoming next {co_await pieceBehind(run, piece)};
    // Nothing can be queued for the system's voice; run() speaks the piece when its turn comes.
    if (!run->isActive || !next.piece || speakerOf(*run, *next.piece).engine->speaksItself())
        co_return next;
    fetchAhead(run, *next.piece);
    const QString name = co_await soundOf(run, *next.piece);
    // Behind a sound that failed the player would go on.
    if (!run->isActive || run->hasFailed)
        co_return next;
    next.sound = m_player.append(AudioProxy::urlOf(name));
    run->playing.insert(next.sound, {name, {}, {}});
    co_return next;
}

void TextReading::beginPiece(const Piece& piece)
{
    setWaiting(false);
    m_heard = piece;
    m_sinceBegin.start();
    // A sound may begin after pause() was called; resume() starts the clock then.
    if (!m_isPaused)
        m_clock.start();
    // Comes before moved, whose shares count within this chapter.
    if (m_reportedChapter != piece.chapter->index) {
        m_reportedChapter = piece.chapter->index;
        emit chapterBegan(piece.chapter->index, piece.chapter);
    }
    const double progress = piece.chapter->progressAt(piece.fragment.start);
    // The first is the place that is heard, the second the start of its sentence. Here they are
    // the same; report() moves the first one on.
    emit moved(progress, progress, piece.fragment.text);
}

// Within a sentence, which may go on over the end of a page.
void TextReading::report()
{
    if (!m_heard || isWaiting())
        return;
    const TextFragment& fragment = m_heard->fragment;
    const double length = double(fragment.end - fragment.start);
    if (!m_isBySystem && length > 10 && m_player.duration() > 0.5)
        m_charactersPerSecond = length / m_player.duration();
    // The system's voice tells no position, so time stands in for it: 3 s at 5 characters a second
    // and speed 2 are 30 characters, half of a sentence of 60.
    const double heard = m_isBySystem
        ? double(m_sinceBegin.elapsed()) / 1000 * m_charactersPerSecond * PrefsReadControl::speechSpeed() / length
        : m_player.position() / std::max(m_player.duration(), 0.1);
    // At most 0.95 keeps the place within the sentence: with start 100 and length 40 it gets no
    // further than 138.
    const auto offset = fragment.start + qsizetype(std::clamp(heard, 0., 0.95) * length);
    emit moved(m_heard->chapter->progressAt(offset), m_heard->chapter->progressAt(fragment.start), fragment.text);
}

void TextReading::skip(int seconds)
{
    if (!m_heard)
        return;
    // A copy, since read() may clear m_heard.
    const Piece piece = *m_heard;
    // 10 s at 5 characters a second and speed 1.5 are 75 characters. Negative seconds go back, and
    // a target before the chapter gives its first sentence.
    const double characters = seconds * m_charactersPerSecond * PrefsReadControl::speechSpeed();
    const auto target = piece.fragment.start + qsizetype(characters);
    const auto& fragments = piece.chapter->fragments;
    if (target >= fragments.last().end && piece.chapter->index + 1 < m_book->chapters.size())
        return read(piece.chapter->index + 1, 0);
    // Only in the last chapter can the target lie behind all sentences; the last one is taken
    // then. There is at least one, as the heard piece comes from this list.
    auto sentence = std::ranges::find_if(fragments, [=](const TextFragment& fragment) { return fragment.end > target; });
    if (sentence == fragments.end())
        --sentence;
    read(piece.chapter->index, piece.chapter->progressAt(sentence->start));
    // The next one may come before the voice is there.
    m_heard = Piece {piece.chapter, int(sentence - fragments.begin()), *sentence};
}

}
