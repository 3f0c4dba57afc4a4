// What is kept of the listening: the place in each book, and the time spent with it.
#pragma once

#include "base/executors.h"
#include "model/book_props.h"
#include "model/read_record.h"

#include <QElapsedTimer>
#include <QTimer>

namespace reader {

class ListeningTime {
public:
    ListeningTime();

    // What follows is about this book, which will be read from there. That place isn't worth keeping until something was heard.
    void open(const BookPtr& book, int chapter, double progress);
    // From now on the book is heard, until a pause.
    void begin();
    void pause();
    // With the time heard since the last call, and the words that come next where there are any.
    void keepPlace(int chapter, double progress, const BookProps::Place& words = {});
    // Ends when all is written.
    Task<> written();
    // The book was removed: nothing is written for it any more.
    void forget();

private:
    using Change = std::function<Task<ReadRecord>(BookPtr, ReadRecord)>;
    struct Listener {
        BookPtr book;
        // Chapter and progress, as they were kept last.
        std::pair<int, double> place;
        bool wasHeard = false;
        ReadRecord record;
        bool isGone = false;
    };
    void change(Change change);
    void tick();

    std::shared_ptr<Listener> m_listener;
    SerialExecutor m_writes;
    // It stands still while the computer sleeps.
    QElapsedTimer m_heard;
    QElapsedTimer m_sinceTick;
    QDateTime m_lastTick;
    QTimer m_clock;
};

}
