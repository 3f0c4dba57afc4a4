// Reads a book aloud, whatever page is open. Holds the book, its queue of chapters and the place in them.
//
// Screens bind to the properties, and call what the user presses. Speed, pitch, voice and background music are preferences:
// write those, and the voice follows. What fails is said on the screen here, once.
#pragma once

#include "base/subscription.h"
#include "books/file_chapters.h"
#include "books/followed_book.h"
#include "books/successor_event.h"
#include "speech/background_music.h"
#include "speech/book_reading.h"
#include "speech/listening_time.h"
#include "speech/player_controls.h"
#include "speech/suspend_inhibitor.h"
#include "speech/voice_trial.h"

#include <QTimer>

#include <vector>

namespace reader {

class TtsService : public QObject {
    Q_OBJECT

    // The book that it holds; all empty when stopped.
    Q_PROPERTY(QString bookUrl READ bookUrl NOTIFY bookChanged)
    // As the reader shows it: converted.
    Q_PROPERTY(QString bookName READ bookName NOTIFY namesChanged)
    Q_PROPERTY(QVariant book READ bookValue NOTIFY bookChanged)
    Q_PROPERTY(bool isAudioBook READ isAudioBook NOTIFY bookChanged)
    Q_PROPERTY(int chapterCount READ chapterCount NOTIFY bookChanged)

    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY stateChanged)
    // Playing, but nothing is heard yet: a chapter or its sound is on its way, or the network is gone.
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY stateChanged)

    // -1 when stopped.
    Q_PROPERTY(int chapterIndex READ chapterIndex NOTIFY chapterChanged)
    Q_PROPERTY(QString chapterTitle READ chapterTitle NOTIFY namesChanged)
    // What is read of the chapter, as the reader shows it. Empty for audio books.
    Q_PROPERTY(QStringList paragraphs READ paragraphs NOTIFY chapterChanged)

    // 0 to 1 within the chapter: of its text, for audio books of its sound.
    Q_PROPERTY(double progress READ progress NOTIFY placeChanged)
    Q_PROPERTY(int paragraph READ paragraph NOTIFY placeChanged)
    // The sentence that is heard.
    Q_PROPERTY(QString spokenText READ spokenText NOTIFY placeChanged)
    // Where it begins in its paragraph, which may say the same twice; -1 while nothing of the paragraph is heard.
    Q_PROPERTY(int spokenStart READ spokenStart NOTIFY placeChanged)
    // Of audio books, in seconds.
    Q_PROPERTY(int position READ position NOTIFY placeChanged)
    Q_PROPERTY(int duration READ duration NOTIFY placeChanged)

    // Seconds that the sleep timer has left; 0 without one. It stands still while nothing plays.
    Q_PROPERTY(int sleepLeft READ sleepLeft NOTIFY sleepChanged)
    // The id of the voice that is being tried; empty when none is.
    Q_PROPERTY(QString triedVoice READ triedVoice NOTIFY trialChanged)
    // 0 to 1, while somebody calls `measure`. The system's voice has none.
    Q_PROPERTY(double loudness READ loudness NOTIFY loudnessChanged)

public:
    enum class State { stopped, paused, playing };

    static TtsService& shared();
    TtsService();
    ~TtsService() override;

    // Comics and files have no words.
    static bool canRead(const BookFields& book) { return book.type == BookType::novel || book.type == BookType::audio; }
    // Plays the book: from the place in the chapter of its reading position, or without one from where listening stopped
    // last, else from the page that was read last. Nothing changes when it is playing already. Ends when its chapters are
    // there.
    Task<> readBook(BookPtr book, std::optional<double> percent = {});
    // At a start, when the user wants it: goes on with the book that was heard last.
    Task<> resumeLast();

    void play();
    void pause();
    Q_INVOKABLE void toggle();
    // Lets go of the book.
    Q_INVOKABLE void stop();
    // Called when the program ends. Ends when the time and the place are kept.
    Task<> finish();

    // These go on playing when paused.
    // Nothing happens when the chapter isn't in the queue. Nothing is told of the chapter left from then on.
    void toChapter(const ChapterPtr& chapter);
    void toChapterAt(int index, double progress = 0);
    Q_INVOKABLE void nextChapter();
    Q_INVOKABLE void previousChapter();
    // Within the chapter.
    Q_INVOKABLE void seek(double progress);
    Q_INVOKABLE void toParagraph(int index);
    // Back when negative. In texts the time is estimated.
    Q_INVOKABLE void skip(int seconds);

    // 0 ends the timer.
    Q_INVOKABLE void sleepIn(int seconds);
    // Desktops have one output: this only keeps the preference.
    Task<> setAudioOutput(bool useSpeaker);
    // Keeps `loudness` up to date for a moment: call it again for each picture drawn.
    Q_INVOKABLE void measure();

    // Speaks a few words. Ends when they have been said, or others are tried; fails when the voice can't. A book that is
    // playing waits for it.
    Task<> tryVoice(TtsVoice voice);
    void stopTrial() { m_trial.stop(); }

    // A copy of its own: closing the reader ends the requests of the reader's.
    BookPtr book() const { return m_book; }
    QVariant bookValue() const { return QVariant::fromValue(m_book.book()); }
    QString bookUrl() const { return m_book ? m_book->bookUrl : QString(); }
    QString bookName() const { return m_book ? m_book->pureName.value_or(m_book->name) : QString(); }
    bool isAudioBook() const { return m_book && m_book->type == BookType::audio; }
    int chapterCount() const { return m_book ? int(m_book->chapters.size()) : 0; }
    State state() const { return m_state; }
    bool isPlaying() const { return m_state == State::playing; }
    bool isWaiting() const { return m_isWaiting; }
    // It has stopped by itself, for an error.
    bool hasFailed() const { return m_hasFailed; }
    // Null when stopped.
    ChapterPtr chapter() const { return m_book ? m_book->chapters.value(m_chapter) : nullptr; }
    int chapterIndex() const { return m_chapter; }
    QString chapterTitle() const;
    QStringList paragraphs() const { return m_text ? m_text->paragraphs : QStringList(); }
    double progress() const { return m_progress; }
    int paragraph() const { return m_text ? m_text->paragraphAt(m_text->offsetAt(m_progress)) : -1; }
    QString spokenText() const { return m_words; }
    int spokenStart() const;
    int position() const { return m_reading ? m_reading->position() : 0; }
    int duration() const { return m_reading ? m_reading->duration() : 0; }
    int sleepLeft() const { return m_sleepLeft; }
    QString triedVoice() const { return m_trial.voice(); }
    double loudness() const { return m_reading ? m_reading->loudness() : 0; }

signals:
    void bookChanged();
    void stateChanged();
    void chapterChanged();
    // With the book and the chapter, and when they are converted otherwise.
    void namesChanged();
    void placeChanged();
    void sleepChanged();
    void trialChanged();
    void loudnessChanged();
    // The desktop's player controls ask for the window.
    void windowWanted();

private:
    void follow();
    void followReading();
    // Others have changed the book.
    void onBook(const BookFields& before);
    Task<std::pair<int, double>> lastPlace(BookPtr book);
    void hold(const BookPtr& book);
    // Lets go of the book, whose place is kept.
    void letGo();
    void end();
    void readFrom(int chapter, double progress);
    // Anew from the sentence that was heard last: with another voice, other rules.
    void readAnew();
    void setState(State state);
    void onChapter(int chapter, const SpokenChapterPtr& text);
    void onMoved(double progress, double resumeAt, const QString& words);
    void onFinished();
    // The chapter was heard to its end.
    void markRead(int chapter);
    // An audio book was read as far as it was heard.
    Task<> followVoice(int chapter);
    void keepPlace();
    void forgetTexts();
    PageTask<> readOtherText();
    PageTask<> convertNames();
    void tick();
    Task<> takeEdition(EditionEvent edition);
    // The book has another source now: whoever listens stays at the same words there.
    Task<> goOnWith(BookPtr edition);

    // Null when stopped.
    FollowedBook m_book {BookUse::listen};
    // The address of the book that is being opened.
    QString m_opening;
    std::unique_ptr<BookReading> m_reading;
    State m_state = State::stopped;
    bool m_isWaiting = false;
    bool m_hasFailed = false;
    int m_chapter = -1;
    // Of an audio book, the last one of which something was heard.
    int m_heardChapter = -1;
    SpokenChapterPtr m_text;
    double m_progress = 0;
    double m_resumeAt = 0;
    QString m_words;

    int m_sleepLeft = 0;
    int m_untilKept = 0;
    QTimer m_clock;
    QTimer m_silence;
    bool m_playsAfterTrial = false;
    ListeningTime m_listening;
    BackgroundMusic m_music;
    VoiceTrial m_trial;
    SuspendInhibitor m_inhibitor;
    std::unique_ptr<PlayerControls> m_controls;
    std::vector<Subscription> m_subscriptions;
};

}
