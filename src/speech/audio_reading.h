// Plays an audio book: each chapter is the address of a sound.
#pragma once

#include "speech/book_reading.h"

namespace reader {

class AudioReading : public BookReading {
    Q_OBJECT

public:
    explicit AudioReading(BookPtr book);
    ~AudioReading() override;

    void read(int chapter, double progress) override;
    void pause() override;
    bool resume() override;
    void stop() override;
    void skip(int seconds) override;
    bool canSkip() const override { return m_duration > 0; }
    int position() const override { return int(m_position); }
    int duration() const override { return int(m_duration); }

private:
    struct Run;
    using RunPtr = std::shared_ptr<Run>;

    Task<> run(RunPtr run, int chapter, double progress);
    Task<> play(RunPtr run, int chapter, double progress);
    Task<std::optional<AudioPlayer::Sound>> soundOf(RunPtr run, int chapter);
    void begin(double progress);
    void report();
    void endRun();

    BookPtr m_book;
    RunPtr m_run;
    int m_chapter = 0;
    // In the chapter's sound, as far as it was heard, and how long that is. The player forgets both at its end.
    double m_position = 0;
    double m_duration = 0;
    // Where the part that the user skips begins.
    double m_end = 0;
    bool m_isPaused = false;
};

}
