// Reads a novel aloud, sentence by sentence. The next ones are fetched while one is heard.
#pragma once

#include "speech/book_reading.h"

#include <QElapsedTimer>

namespace reader {

struct Speaker;

class TextReading : public BookReading {
    Q_OBJECT

public:
    explicit TextReading(BookPtr book);
    ~TextReading() override;

    void read(int chapter, double progress) override;
    void pause() override;
    bool resume() override;
    void stop() override;
    void skip(int seconds) override;
    bool canSkip() const override { return m_heard.has_value(); }

private:
    struct Run;
    using RunPtr = std::shared_ptr<Run>;
    // A sentence in its chapter.
    struct Piece {
        SpokenChapterPtr chapter;
        int place = 0;
        TextFragment fragment;
    };
    using NextPiece = std::optional<Piece>;
    // The next sentence, and the number of its sound when the player has it already.
    struct Upcoming {
        NextPiece piece;
        int sound = 0;
    };

    void begin(int chapter, double progress);
    Task<> run(RunPtr run, int chapter, double progress);
    Task<NextPiece> pieceAt(RunPtr run, int chapter, double progress);
    Task<NextPiece> pieceBehind(RunPtr run, Piece piece);
    Task<SpokenChapterPtr> chapterAt(RunPtr run, int index, bool isAhead = false);
    Task<QString> soundOf(RunPtr run, Piece piece);
    Task<Upcoming> prepare(RunPtr run, Piece piece);
    void fetchAhead(const RunPtr& run, const Piece& piece);
    Speaker speakerOf(const Run& run, const Piece& piece) const;
    void takeOver(const Run& run, const Piece& piece, const std::exception_ptr& error);
    Task<> speakBySystem(RunPtr run, Piece piece);
    void beginPiece(const Piece& piece);
    void report();
    void endRun();

    BookPtr m_book;
    RunPtr m_run;
    std::optional<Piece> m_heard;
    int m_reportedChapter = -1;
    bool m_isPaused = false;
    bool m_isBySystem = false;
    // The roles' voices that failed, each with the chapter that the narrator finishes for it.
    QHash<QString, int> m_failed;

    // How far the system's voice has come can only be estimated.
    QElapsedTimer m_sinceBegin;
    double m_charactersPerSecond = 4.5;
    QTimer m_clock;
};

}
