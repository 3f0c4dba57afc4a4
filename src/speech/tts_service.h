// Reads a book aloud, whatever page is open. Holds the book, its queue of chapters and the place in them.
//
// Screens bind to the properties, and call what the user presses. Speed, pitch, voice and background music are preferences:
// write those, and the voice follows. What fails is said on the screen here, once.
#pragma once

#include "model/book.h"
#include "model/tts_voice.h"

#include <QObject>
#include <QStringList>

namespace reader {

class SpeechPlayback;

class TtsService : public QObject {
    Q_OBJECT

    // The book that it holds; all empty when stopped.
    Q_PROPERTY(QString bookUrl READ bookUrl NOTIFY bookChanged)
    Q_PROPERTY(QString bookName READ bookName NOTIFY bookChanged)
    Q_PROPERTY(bool isAudioBook READ isAudioBook NOTIFY bookChanged)
    Q_PROPERTY(int chapterCount READ chapterCount NOTIFY bookChanged)

    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    Q_PROPERTY(bool isPlaying READ isPlaying NOTIFY stateChanged)
    // Playing, but nothing is heard yet: a chapter or its sound is on its way, or the network is gone.
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY stateChanged)

    // -1 when stopped.
    Q_PROPERTY(int chapterIndex READ chapterIndex NOTIFY chapterChanged)
    Q_PROPERTY(QString chapterTitle READ chapterTitle NOTIFY chapterChanged)
    // What is read of the chapter, as the reader shows it. Empty for audio books.
    Q_PROPERTY(QStringList paragraphs READ paragraphs NOTIFY chapterChanged)

    // 0 to 1 within the chapter: of its text, for audio books of its sound.
    Q_PROPERTY(double progress READ progress NOTIFY placeChanged)
    Q_PROPERTY(int paragraph READ paragraph NOTIFY placeChanged)
    // The sentence that is heard.
    Q_PROPERTY(QString spokenText READ spokenText NOTIFY placeChanged)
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
    Q_ENUM(State)

    static TtsService& shared();
    TtsService();
    ~TtsService() override;

    // Plays the book: from the place in the chapter of its reading position, or without one from where listening stopped
    // last. Nothing changes when it is playing already. Ends when the voice has begun, or won't.
    Task<> readBook(BookPtr book, std::optional<double> percent = {});
    // Goes on with the book that was heard last, if there is one.
    Task<> resumeLast();

    Q_INVOKABLE void play();
    Q_INVOKABLE void pause();
    Q_INVOKABLE void toggle();
    // Lets go of the book.
    Q_INVOKABLE void stop();

    // Nothing happens when the chapter isn't in the queue. Ends when its text is there.
    Task<> toChapter(ChapterPtr chapter);
    Q_INVOKABLE void toChapterAt(int index, double progress = 0);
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

    // Speaks a few words. Ends when they have been said, or others are tried; fails when the voice can't. The book pauses
    // meanwhile.
    Task<> tryVoice(TtsVoice voice);
    Q_INVOKABLE void stopTrial();

    BookPtr book() const;
    QString bookUrl() const;
    QString bookName() const;
    bool isAudioBook() const;
    int chapterCount() const;
    State state() const;
    bool isPlaying() const { return state() == State::playing; }
    bool isWaiting() const;
    // Null when stopped.
    ChapterPtr chapter() const;
    int chapterIndex() const;
    QString chapterTitle() const;
    QStringList paragraphs() const;
    double progress() const;
    int paragraph() const;
    QString spokenText() const;
    int position() const;
    int duration() const;
    int sleepLeft() const;
    QString triedVoice() const;
    double loudness() const;

signals:
    void bookChanged();
    void stateChanged();
    void chapterChanged();
    void placeChanged();
    void sleepChanged();
    void trialChanged();
    void loudnessChanged();
    // The desktop's player controls ask for the window.
    void windowWanted();

private:
    std::unique_ptr<SpeechPlayback> m_playback;
};

}
