/*
 * Holds the one book that is listened to and turns what its reading reports into state, kept
 * places and signals for the screens. readBook() loads the chapters and the last place, then
 * letGo(), hold() and readFrom() exchange the book in that order. The reading, an AudioReading or
 * a TextReading, answers by signals that end in onChapter(), onMoved() and onFinished().
 * `m_progress` is where the voice is and `m_resumeAt` where it would begin again; 1 means that the
 * chapter was heard to its end. Coroutines compare `m_opening` or `m_book` after waiting, since
 * another book may be wanted by then.
 */
#include "speech/tts_service.h"

#include "base/events.h"
#include "base/screen.h"
#include "books/backup/restore_event.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/same_chapter.h"
#include "books/simple_open_cc.h"
#include "books/stored_book_props.h"
#include "books/text_processing.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/trans.h"
#include "speech/audio_reading.h"
#include "speech/speech_voices.h"
#include "speech/system_speech.h"
#include "speech/text_reading.h"
#include "store/book_dbm.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"
#include "store/speech_record_dbm.h"

#include <QPointer>

namespace reader {

TtsService& TtsService::shared()
{
    // Lives as long as the process: what it holds needs the application object to end.
    static TtsService* const service = new TtsService;
    return *service;
}

TtsService::TtsService()
{
    m_book.follow(nullptr);
    m_clock.setInterval(std::chrono::seconds(1));
    m_clock.callOnTimeout(this, &TtsService::tick);
    m_silence.setSingleShot(true);
    // A wait of one second ends before this fires, so listening counts on. One of five seconds
    // pauses the listening after two, and the next onMoved() begins it again.
    m_silence.setInterval(std::chrono::seconds(2));
    m_silence.callOnTimeout([this] { m_listening.pause(); });
    connect(&m_trial, &VoiceTrial::changed, this, &TtsService::trialChanged);
    connect(this, &TtsService::bookChanged, this, &TtsService::namesChanged);
    connect(this, &TtsService::chapterChanged, this, &TtsService::namesChanged);
    // The shared service is never deleted, so its destructor can't be relied on to silence the
    // system's voice.
    connect(qApp, &QCoreApplication::aboutToQuit, this, [] { SystemSpeech::shared().hush(); });
    follow();
}

// What it reports as it ends needs the rest.
TtsService::~TtsService() { m_reading.reset(); }

void TtsService::follow()
{
    const auto subscribe = [this](Subscription subscription) { m_subscriptions.push_back(std::move(subscription)); };
    const auto applyManner = [this] {
        if (m_reading)
            m_reading->applyManner();
    };
    const auto forget = [this] { forgetTexts(); };
    subscribe(PrefsReadControl::speechSpeed.onChange(applyManner));
    subscribe(PrefsReadControl::speechPitch.onChange(applyManner));
    subscribe(PrefsReadControl::openCC.onChange(forget));
    subscribe(Prefs::box().onChange([this](const Box::Change& change) {
        // The voice and the roles matter only where text is spoken; an audio book goes on
        // undisturbed.
        if (PrefsReadControl::speechVoice.follows(change.key) && !isAudioBook())
            readAnew();
    }));
    subscribe(Event::bus().on<RoleRuleEvent>([this](const auto&) {
        if (!isAudioBook())
            readAnew();
    }));
    subscribe(
        Event::bus().on<VoiceEvent>([](const auto&) { start(SpeechVoices::refresh(), QStringLiteral("following the voices")); }));
    subscribe(Event::bus().on<ReplaceRuleEvent>([=](const auto&) { forget(); }));
    subscribe(Event::bus().on<RestoreEvent>([this](const auto&) { stop(); }));
    connect(&m_book, &FollowedBook::changed, this, &TtsService::onBook);
    connect(&m_book, &FollowedBook::removed, this, [this] {
        // Has to come before end(): pausing there calls keepPlace(), and by then `m_listening`
        // must have dropped the book that is gone.
        m_listening.forget();
        end();
    });
    subscribe(BookOnRead::onToc([this](const QString& bookUrl) {
        if (m_book && bookUrl == m_book->bookUrl)
            emit namesChanged();
    }));
    subscribe(Event::bus().on<EditionEvent>([this](const EditionEvent& event) {
        if (event.bookUrl == bookUrl())
            start(takeEdition(event), QStringLiteral("taking another edition"));
    }));
    subscribe(Event::bus().on<SuccessorEvent>([this](const SuccessorEvent& event) {
        if (PrefsOther::lastListen() == event.formerUrl)
            PrefsOther::lastListen.set(event.edition->bookUrl);
        // A book that is held goes on at its place. One that is still being opened is begun
        // afresh: readBook() writes the new address to `m_opening`, and the older run ends when it
        // compares that with its own.
        if (event.formerUrl == bookUrl())
            start(goOnWith(event.edition), QStringLiteral("going on in another source"));
        else if (!m_opening.isEmpty() && m_opening == event.formerUrl)
            start(readBook(event.edition), QStringLiteral("beginning in another source"));
    }));
}

Task<> TtsService::readBook(BookPtr given, std::optional<double> percent)
{
    const QString url = given->bookUrl;
    if (!canRead(*given))
        co_return;
    if (m_opening == url || (url == bookUrl() && isPlaying()))
        co_return;
    // The book is held already, and wanted nowhere else.
    if (url == bookUrl() && !percent && m_resumeAt < 1)
        co_return play();

    m_opening = url;
    // Clears `m_opening` on every way out, errors included, but only while it still names this
    // book; a later request has written its own address there. The QPointer covers a service that
    // ended during a wait.
    const auto opened = qScopeGuard([=, this, self = QPointer(this)] {
        if (self && m_opening == url)
            m_opening.clear();
    });
    m_trial.stop();
    // Listening gets a book of its own, so the chapters loaded below and the texts dropped later
    // aren't those of the caller's object.
    const BookPtr book = given->copyWith();
    // Tells a deleted book from one that never was in the library: the latter is missing both
    // before and after the wait, and may still be read.
    const bool wasStored = co_await Dbm::book().get(url) != nullptr;
    co_await BookProps::openBookSource(book);
    book->chapters = co_await BookOnRead::api_getChapters(book);
    auto [index, progress] = std::pair(int(given->durChapterIndex), percent.value_or(0));
    if (!percent)
        std::tie(index, progress) = co_await lastPlace(book);
    // A book that was deleted meanwhile would come back.
    const bool isGone = wasStored && !co_await Dbm::book().get(url);
    // Another book was wanted meanwhile, or none.
    if (m_opening != url || isGone)
        co_return;
    if (book->chapters.isEmpty()) {
        Screen::shared().toast(Trans::tr(QStringLiteral("empty_message_error")), ToastKind::error);
        co_return;
    }

    // Heard to its end: the next one, if that has come out meanwhile.
    const int last = int(book->chapters.size()) - 1;
    // With ten chapters, index 4 heard to its end becomes index 5 at 0. Index 9 stays 9 at 0, so
    // the last chapter begins again until another one is out.
    if (progress >= 1) {
        progress = 0;
        index = std::min(index + 1, last);
    }
    // The stored index may lie beyond a table of contents that has become shorter.
    index = std::clamp(index, 0, last);
    letGo();
    hold(book);
    // Must be open before readFrom(): the reports of the reading go to whatever book `m_listening`
    // has open.
    m_listening.open(book, index, progress);
    readFrom(index, progress);

    // Set only now, so that a book that couldn't be opened doesn't replace the one heard last.
    PrefsOther::lastListen.set(url);
    co_await Dbm::book().record(book);
}

// Where listening stopped last, or else the page that was read last.
Task<std::pair<int, double>> TtsService::lastPlace(BookPtr book)
{
    // A place that is still being written would be missed by the query below, and listening would
    // begin at an older one.
    co_await m_listening.written();
    // The words may have been kept in the other script.
    co_await SimpleOpenCC::init();
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    if (const auto record = co_await Dbm::speechRecord().get(book->bookUrl)) {
        const std::pair place(int(record->chapterIdx), record->progress);
        // The place has moved within its chapter if that has another text now.
        const auto heard = stored ? BookProps::heard(*stored, record->progress) : std::nullopt;
        // Null when the index is outside the list; then the stored numbers are returned as they
        // are.
        const ChapterPtr chapter = book->chapters.value(place.first);
        if (!heard || !chapter)
            co_return place;
        // Without a network the player shows that it waits for the text.
        co_await BookOnRead::api_getChapterContent(book, chapter, true);
        if (chapter->showContent().isEmpty())
            co_return place;
        const auto text = co_await SpokenChapter::load(book, place.first, {}, false);
        // If the words stood at offset 600 and a passage of 150 characters now precedes them, the
        // progress is worked out from 750. The stored fraction would point to other words.
        co_return text ? std::pair(place.first, text->progressAt(foundIn(text->text, *heard))) : place;
    }
    // Whoever hands over the book may be ahead of what is stored, or behind it.
    const BookFields& read = stored && stored->durChapterTime >= book->durChapterTime ? *stored : *book;
    const auto page = book->type == BookType::novel ? BookProps::place(read) : std::nullopt;
    const qint64 chapter = page ? BookOnRead::placeOf(*book, page->chapterUrl) : -1;
    // The top of a chapter needs no search, so its text isn't loaded. The same way out serves
    // books without a known page and pages whose chapter isn't in the list.
    if (chapter < 0 || page->start == 0)
        co_return std::pair(int(read.durChapterIndex), 0.);
    const auto text = co_await SpokenChapter::load(book, int(chapter), {}, false);
    co_return std::pair(int(chapter), text ? text->progressAt(foundIn(text->text, *page)) : 0.);
}

Task<> TtsService::resumeLast()
{
    const QString url = PrefsOther::bootListenLast() ? PrefsOther::lastListen() : QString();
    if (url.isEmpty())
        co_return;
    const BookPtr book = co_await Dbm::book().get(url);
    // The user may have been faster.
    if (book && !m_book && m_opening.isEmpty())
        co_await readBook(book);
}

void TtsService::hold(const BookPtr& book)
{
    // Comes first, because isAudioBook() below asks about the book that is held now. letGo() must
    // have run before: assigning `m_reading` destroys the former reading at once, even amid one of
    // its signals.
    m_book.follow(book);
    if (isAudioBook())
        m_reading = std::make_unique<AudioReading>(book);
    else
        m_reading = std::make_unique<TextReading>(book);
    followReading();
    emit bookChanged();
}

void TtsService::letGo()
{
    // Before anything is cleared: pausing keeps the place, and for that needs the book, the text
    // and `m_resumeAt`. The state is left at paused if the book was playing; the caller sets the
    // next one.
    pause();
    if (!m_book)
        return;
    m_reading->stop();
    // One of the reading's own signals may have led here.
    m_reading.release()->deleteLater();
    BookOnRead::cancelNetwork(*m_book);
    m_book.follow(nullptr);
    m_text.reset();
    m_chapter = m_heardChapter = -1;
    m_progress = m_resumeAt = 0;
    m_words.clear();
    m_isWaiting = false;
    // The pages of the book show no words any more.
    Event::bus().fire(TtsEvent {});
}

void TtsService::followReading()
{
    BookReading* const reading = m_reading.get();
    connect(reading, &BookReading::chapterBegan, this, &TtsService::onChapter);
    connect(reading, &BookReading::moved, this, &TtsService::onMoved);
    connect(reading, &BookReading::measured, this, &TtsService::loudnessChanged);
    connect(reading, &BookReading::finished, this, &TtsService::onFinished);
    connect(reading, &BookReading::waitingChanged, this, [this](bool isWaiting) {
        m_isWaiting = isWaiting;
        // A wait between two sentences is no pause.
        isWaiting ? m_silence.start() : m_silence.stop();
        emit stateChanged();
    });
    connect(reading, &BookReading::failed, this, [this](const std::exception_ptr& error) {
        printFailure(QStringLiteral("reading aloud"), error);
        setState(State::paused);
        // After setState(), which clears this flag on each call.
        m_hasFailed = true;
        Screen::shared().toast(Screen::shared().reasonOf(error), ToastKind::error);
    });
}

void TtsService::readFrom(int chapter, double progress)
{
    m_trial.stop();
    // A jump within the chapter keeps its text, so paragraphs can still be chosen. Another chapter
    // has none until onChapter() brings it.
    if (chapter != m_chapter || !m_text) {
        m_chapter = chapter;
        m_text.reset();
        m_words.clear();
        emit chapterChanged();
    }
    m_progress = m_resumeAt = progress;
    emit placeChanged();
    // Before read(), so that whatever the reading reports finds the state at playing; onMoved()
    // counts listening only then.
    setState(State::playing);
    m_reading->read(chapter, progress);
}

// For when the voice, the roles or the text have changed. While playing, the current sentence is
// begun again; when paused, the prepared sound is discarded, and play() starts from `m_resumeAt`
// if there is nothing to resume.
void TtsService::readAnew()
{
    if (isPlaying())
        readFrom(m_chapter, m_resumeAt);
    else if (m_reading)
        m_reading->stop();
}

void TtsService::setState(State state)
{
    m_hasFailed = false;
    const bool isPlaying = state == State::playing;
    // `m_state` is still the former state here, so this runs once on leaving playing and not on a
    // repeated pause.
    if (!isPlaying && m_state == State::playing) {
        keepPlace();
        m_listening.pause();
    }
    if (isPlaying) {
        m_clock.start();
        if (!m_controls)
            m_controls = std::make_unique<PlayerControls>(*this);
    } else {
        m_clock.stop();
    }
    if (m_controls)
        m_controls->setVisible(state != State::stopped);
    m_music.setPlaying(isPlaying);
    m_inhibitor.setActive(isPlaying);
    // What stands above runs even if the state is the same; only the signal needs a change. A jump
    // while playing thus restarts the clock's current second.
    if (m_state == state)
        return;
    m_state = state;
    emit stateChanged();
}

// Behind the end the book is loaded again, otherwise the reading resumes, or begins anew if it
// can't. readBook() and this call each other but can't go round in circles: readBook() comes here
// only with `m_resumeAt` below 1, and is called from here only at 1.
void TtsService::play()
{
    if (m_state != State::paused)
        return;
    m_trial.stop();
    // New chapters may have come out since its end.
    if (m_resumeAt >= 1)
        start(readBook(m_book), QStringLiteral("going on behind the end"));
    else if (m_reading->resume())
        setState(State::playing);
    else
        readFrom(m_chapter, m_resumeAt);
}

void TtsService::pause()
{
    // Any pause also cancels the return after a trial, even when nothing plays. tryVoice()
    // therefore sets the flag after its own pause().
    m_playsAfterTrial = false;
    if (!isPlaying())
        return;
    m_reading->pause();
    setState(State::paused);
}

void TtsService::toggle() { isPlaying() ? pause() : play(); }

// Also withdraws a book that is still being opened. end() leaves that one alone, so deleting the
// book that is held doesn't prevent the next from starting.
void TtsService::stop()
{
    m_opening.clear();
    end();
}

void TtsService::end()
{
    if (!m_book)
        return;
    letGo();
    setState(State::stopped);
    sleepIn(0);
    emit bookChanged();
    emit chapterChanged();
    emit placeChanged();
}

// Keeps the book but returns only when its place is written. Pausing comes first, since that is
// what hands over the last place.
Task<> TtsService::finish()
{
    m_opening.clear();
    pause();
    co_await m_listening.written();
}

void TtsService::toChapter(const ChapterPtr& chapter)
{
    const qint64 place = m_book && chapter ? BookOnRead::placeOf(*m_book, chapter->url) : -1;
    if (place >= 0)
        toChapterAt(int(place));
}

void TtsService::toChapterAt(int index, double progress)
{
    // Makes nextChapter() on the last chapter and previousChapter() on the first do nothing.
    if (index >= 0 && index < chapterCount())
        readFrom(index, progress);
}

void TtsService::nextChapter() { toChapterAt(m_chapter + 1); }
void TtsService::previousChapter() { toChapterAt(m_chapter - 1); }
// Stays below 1, which stands for a chapter heard to its end: from there play() would load the
// book and go on to the next chapter.
void TtsService::seek(double progress) { toChapterAt(m_chapter, std::clamp(progress, 0., 0.999)); }

void TtsService::toParagraph(int index)
{
    if (m_text && index >= 0 && index < m_text->paragraphs.size())
        seek(m_text->progressAt(m_text->startOf(index)));
}

int TtsService::spokenStart() const
{
    if (!m_text || m_words.isEmpty())
        return -1;
    const qsizetype start = m_text->offsetAt(m_resumeAt);
    // The text may have been exchanged since the words were reported, so they are compared first.
    // A sentence at offset 130 in a paragraph that starts at 100 gives 30.
    const bool isThere = QStringView(m_text->text).sliced(start).startsWith(m_words);
    return isThere ? int(start - m_text->startOf(m_text->paragraphAt(start))) : -1;
}

void TtsService::skip(int seconds)
{
    if (!m_reading)
        return;
    // Before the reading has anything to skip in, this only wakes a paused one; play() does
    // nothing in the other states.
    if (!m_reading->canSkip())
        return play();
    m_trial.stop();
    setState(State::playing);
    m_reading->skip(seconds);
}

void TtsService::onChapter(int chapter, const SpokenChapterPtr& text)
{
    // The voice came there by itself.
    if (m_chapter != chapter) {
        // Before `m_chapter` is overwritten, since the chapter just left is the one that was
        // heard. After readFrom() both numbers agree already, so a chapter that the listener jumps
        // away from isn't marked here.
        markRead(m_chapter);
        m_progress = m_resumeAt = 0;
    }
    m_chapter = chapter;
    m_text = text;
    // Only what is heard now and next is held.
    for (int i = chapter - 2; i >= 0 && m_book->chapters[i]->pureContent; --i) {
        // Entering chapter 7 drops 5, then 4, and so on back to the first that holds no text; 6
        // stays. Stopping there keeps the loop short, as the earlier ones were dropped on the way.
        m_book->chapters[i]->content.reset();
        m_book->chapters[i]->pureContent.reset();
    }
    emit chapterChanged();
    emit placeChanged();
}

void TtsService::onMoved(double progress, double resumeAt, const QString& words)
{
    // Within a sentence only `progress` moves. A new sentence shows in its start or its words, and
    // only that is worth keeping a place for.
    const bool isNewSentence = resumeAt != m_resumeAt || words != m_words;
    const bool isNews = isNewSentence || progress != m_progress;
    m_progress = progress;
    m_resumeAt = resumeAt;
    m_words = words;
    if (isPlaying())
        m_listening.begin();
    // The exchange makes this happen once for each chapter entered, at the first movement heard
    // and not at a mere jump. `m_heardChapter` is -1 after letGo(), so the first chapter counts,
    // too.
    if (isPlaying() && isAudioBook() && std::exchange(m_heardChapter, m_chapter) != m_chapter)
        start(followVoice(m_chapter), QStringLiteral("following the voice"));
    if (isNewSentence && !isAudioBook())
        keepPlace();
    if (!isNews)
        return;
    emit placeChanged();
    if (isPlaying())
        Event::bus().fire(TtsEvent {chapter()->url, progress});
}

void TtsService::onFinished()
{
    markRead(m_chapter);
    // Before setState(), whose keepPlace() stores this 1. lastPlace() finds it later, and
    // readBook() moves on to the next chapter.
    m_progress = m_resumeAt = 1;
    setState(State::paused);
    emit placeChanged();
    Event::bus().fire(TtsEvent {});
}

void TtsService::markRead(int chapter)
{
    // The chapter is a parameter, so the task holds it even if the book is let go before the
    // database is done.
    const auto mark = [](ChapterPtr chapter) -> Task<> { co_await Dbm::chapter().read(chapter); };
    if (const ChapterPtr heard = m_book->chapters.value(chapter); heard && heard->isRead < 1)
        start(mark(heard), QStringLiteral("marking a chapter as read"));
}

Task<> TtsService::followVoice(int chapter)
{
    // A pointer of its own, because `m_book` may follow another book, or none, while the database
    // is waited for.
    const BookPtr book = m_book;
    co_await Dbm::book().hear(book, book->chapters[chapter]);
    co_await BookUtils::exportReadRecord();
}

void TtsService::tick()
{
    // Every fifth tick, so about every five seconds. Audio has no sentences at which onMoved()
    // could keep the place.
    if (isAudioBook() && ++m_untilKept % 5 == 0)
        keepPlace();
    // 0 means that no sleep is set, so only the step from 1 to 0 pauses. The clock stands still
    // while paused: of sixty seconds, those spent paused aren't used up.
    if (m_sleepLeft == 0)
        return;
    --m_sleepLeft;
    emit sleepChanged();
    if (m_sleepLeft == 0)
        pause();
}

void TtsService::sleepIn(int seconds)
{
    if (m_sleepLeft == seconds)
        return;
    m_sleepLeft = std::max(seconds, 0);
    emit sleepChanged();
}

Task<> TtsService::setAudioOutput(bool useSpeaker) { co_await PrefsReadControl::useSpeaker.set(useSpeaker); }

void TtsService::measure()
{
    if (m_reading)
        m_reading->measure();
}

Task<> TtsService::tryVoice(TtsVoice voice)
{
    // Asked before pause(), which clears both answers. If a second voice is tried during the first
    // trial nothing plays any more, and the flag alone remembers that the book was interrupted.
    const bool isInterrupted = isPlaying() || m_playsAfterTrial;
    pause();
    m_playsAfterTrial = isInterrupted;
    std::exception_ptr error;
    try {
        co_await m_trial.speak(voice);
    } catch (...) {
        // Held back until the book plays again and thrown then: a voice that fails must not leave
        // the interrupted book silent.
        error = std::current_exception();
    }
    // Unless the next voice is being tried already.
    if (m_trial.voice().isEmpty() && std::exchange(m_playsAfterTrial, false))
        play();
    if (error)
        std::rethrow_exception(error);
}

QString TtsService::chapterTitle() const { return chapter() ? chapter()->showTitle() : QString(); }

void TtsService::forgetTexts()
{
    if (!m_book)
        return;
    // These are results worked out under the former rules or script. They are emptied here and
    // made again when needed; convertNames() sees to the titles at once.
    m_book->enabledRules.reset();
    m_book->pureName.reset();
    for (const ChapterPtr& chapter : std::as_const(m_book->chapters)) {
        chapter->pureTitle.reset();
        chapter->content.reset();
        chapter->pureContent.reset();
    }
    start(convertNames(), QStringLiteral("converting the titles of what is heard"));
    if (!isAudioBook())
        start(readOtherText(), QStringLiteral("going on in another text"));
}

// Goes on from the same words. Until they are found the voice goes on in the old text.
PageTask<> TtsService::readOtherText()
{
    const QPointer self(this);
    const BookPtr book = m_book;
    SpokenChapterPtr before, now;
    // The voice may enter the next chapter during the load. If 3 was loaded and 4 is heard by
    // then, `m_text` differs from `before` and 4 is loaded, until both agree.
    while (m_text && m_text != before) {
        before = m_text;
        now = co_await SpokenChapter::load(book, before->index, {}, false);
        if (!self || m_book.book() != book)
            co_return;
    }
    if (m_text && now && m_resumeAt < 1) {
        // Taken while `m_text` is still the old text: `m_resumeAt` is a fraction of that one, and
        // in a text of another length it would point elsewhere.
        const auto place = placeAt({}, m_text->text, m_text->offsetAt(m_resumeAt));
        m_progress = m_resumeAt = now->progressAt(foundIn(now->text, place));
        m_text = now;
        emit chapterChanged();
        emit placeChanged();
    }
    readAnew();
}

void TtsService::keepPlace()
{
    // While sources change, `m_text` can belong to another chapter than `m_chapter`. Then the
    // progress is kept without words, as wrong ones would mislead the later search.
    const bool hasWords = m_text && m_text->index == m_chapter && chapter();
    m_listening.keepPlace(m_chapter, m_resumeAt,
        hasWords ? placeAt(chapter()->url, m_text->text, m_text->offsetAt(m_resumeAt)) : BookProps::Place());
}

PageTask<> TtsService::convertNames()
{
    co_await BookOnRead::pureChapterTitles(m_book);
    emit namesChanged();
}

Task<> TtsService::takeEdition(EditionEvent edition)
{
    const BookPtr book = m_book;
    // Before giveTo(), after which `m_chapter` counts in the new list and would yield another
    // chapter.
    const ChapterPtr former = chapter();
    if (!former || !edition.giveTo(book))
        co_return;
    // The voice is in the former chapters, which are gone.
    m_reading->stop();
    std::pair place(0, 0.);
    // Emptied at once, so that nothing during the wait takes the former edition's text for the
    // present one.
    if (const SpokenChapterPtr heard = std::exchange(m_text, nullptr)) {
        const auto words = placeAt(former->url, heard->text, heard->offsetAt(m_resumeAt));
        const auto spot = edition.places->find(m_chapter, former->title, words);
        // Set before the wait, because chapter() already looks into the new list.
        m_chapter = int(spot.chapter);
        const SpokenChapterPtr text = co_await SpokenChapter::load(book, m_chapter, {}, false);
        place = {int(spot.chapter), text ? text->progressAt(foundIn(text->text, spot.place)) : 0};
    } else {
        place = co_await lastPlace(book);
    }
    if (m_book.book() != book)
        co_return;
    std::tie(m_chapter, m_resumeAt) = place;
    m_text.reset();
    emit chapterChanged();
    readAnew();
}

Task<> TtsService::goOnWith(BookPtr edition)
{
    if (!canRead(*edition))
        co_return stop();
    const BookPtr book = edition->copyWith();
    // Chapters of its own, for the same reason as the copied book: their texts are dropped as
    // listening proceeds.
    for (const ChapterFields& chapter : fieldsOf(edition->chapters))
        book->chapters += std::make_shared<Chapter>(chapter);
    // A record that is never stored here. It only carries the place through move(), which turns it
    // into the one in the new chapters.
    SpeechRecord heard {.chapterIdx = m_chapter, .progress = m_resumeAt};
    newPlaces(m_book->chapters, book->chapters, true).move(heard);
    const int chapter = std::clamp(int(heard.chapterIdx), 0, int(book->chapters.size()) - 1);
    // At 0 also begins the chapter that follows on one that is gone: it has other words.
    std::optional<BookProps::Place> words;
    if (m_text && heard.progress > 0 && heard.progress < 1)
        words = placeAt({}, m_text->text, m_text->offsetAt(m_resumeAt));

    // Saved now, since letGo() pauses the reading and clears the text and the place.
    const State state = m_state;
    // Yet another source may be chosen before this one has given its text.
    const SpokenChapterPtr former = words ? m_text : nullptr;
    letGo();
    hold(book);
    m_text = former;
    start(convertNames(), QStringLiteral("converting the titles of another source"));
    m_chapter = chapter;
    m_progress = m_resumeAt = heard.progress;
    // The library may have an older place.
    m_listening.open(book, -1, 0);
    keepPlace();
    emit chapterChanged();
    emit placeChanged();
    // Shows the former state at once, though a playing book makes no sound until readAnew() below.
    setState(state);
    co_await BookProps::openBookSource(book);
    const SpokenChapterPtr text = words ? co_await SpokenChapter::load(book, chapter, {}, false) : nullptr;
    // The listener may have gone elsewhere meanwhile.
    if (m_book.book() != book || m_chapter != chapter || m_resumeAt != heard.progress)
        co_return;
    if (text) {
        m_text = text;
        // Replaces the converted fraction, which was only a stand-by, with the spot where the same
        // words are in the new text.
        m_progress = m_resumeAt = text->progressAt(foundIn(text->text, *words));
        emit chapterChanged();
        emit placeChanged();
        keepPlace();
    }
    readAnew();
}

void TtsService::onBook(const BookFields& before)
{
    emit bookChanged();
    if (m_book->name != before.name)
        start(convertNames(), QStringLiteral("taking a book's new name"));
    // Both settings decide how the text reads, so what was worked out before no longer holds. A
    // new name alone leaves the texts as they are.
    if (m_book->replaceRuleIds != before.replaceRuleIds || m_book->opencc != before.opencc)
        forgetTexts();
}

}
