// A book that is being heard. Tells its service where it is; the service decides what follows from that.
#pragma once

#include "speech/audio_player.h"
#include "speech/spoken_chapter.h"

#include <QObject>

#include <exception>

namespace reader {

class BookReading : public QObject {
    Q_OBJECT

public:
    // Goes on from there, in place of what is heard. Whatever was under way says nothing more.
    virtual void read(int chapter, double progress) = 0;
    virtual void pause() = 0;
    // False when it has to be read anew from its last place.
    virtual bool resume() = 0;
    virtual void stop() = 0;
    // Seconds; back when negative. Counts from what was heard last, also after the end, and goes on there.
    virtual void skip(int seconds) = 0;
    // Something was heard from which to count.
    virtual bool canSkip() const = 0;
    // Takes over the speed and pitch that the user has set.
    void applyManner();

    virtual int position() const { return 0; }
    virtual int duration() const { return 0; }
    double loudness() const { return m_player.loudness(); }
    void measure() { m_player.measure(); }

signals:
    // The chapter has a text when it is one of a novel.
    void chapterBegan(int chapter, SpokenChapterPtr text);
    // `resumeAt` is where to begin next time; `words` are those that are heard.
    void moved(double progress, double resumeAt, const QString& words);
    void waitingChanged(bool isWaiting);
    void measured();
    // The book is over.
    void finished();
    void failed(const std::exception_ptr& error);

protected:
    BookReading();
    void setWaiting(bool isWaiting);
    bool isWaiting() const { return m_isWaiting; }

    AudioPlayer m_player;

private:
    bool m_isWaiting = false;
};

}
