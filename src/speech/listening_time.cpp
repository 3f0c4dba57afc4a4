/*
 * Turns beginnings, pauses and the ticks of a clock into changes of the book's read record, and
 * the place of the voice into speech records. Nothing is written directly: each change becomes a
 * task on m_writes, and takes the record when its turn comes, as the change before left it. Tasks
 * share the Listener they were made for, so those still waiting when open() moves to another book
 * end up with the right one. forget() marks that Listener as gone, which turns its waiting writes
 * into nothing.
 */
#include "speech/listening_time.h"

#include "base/save_or_tell.h"
#include "books/book_on_read.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"
#include "store/speech_record_dbm.h"

namespace reader {

namespace {

constexpr qint64 kListening = 1;
// Clocks that differ by more were set, or the computer slept.
constexpr qint64 kSlept = 3000;

}

ListeningTime::ListeningTime()
{
    // The minute's turn, which tick() looks for, is thus noticed about ten seconds late at most.
    m_clock.setInterval(std::chrono::seconds(10));
    m_clock.callOnTimeout([this] { tick(); });
}

void ListeningTime::change(Change change)
{
    // The inner lambda captures nothing and gets all as parameters, which live in the coroutine's
    // own frame. Captures would die with the lambda while the task still waits.
    const auto work = [listener = m_listener, change = std::move(change)]() -> Task<> {
        return [](std::shared_ptr<Listener> listener, Change change) -> Task<> {
            if (!listener->isGone)
                listener->record = co_await change(listener->book, listener->record);
        }(listener, change);
    };
    start(m_writes.run(work), QStringLiteral("keeping the listening time"));
}

void ListeningTime::open(const BookPtr& book, int chapter, double progress)
{
    // The old book's pause has to be queued while m_listener still points to it.
    pause();
    m_listener = std::make_shared<Listener>(Listener {book, {chapter, progress}});
}

void ListeningTime::begin()
{
    // A second begin() without a pause would start another record and lose the time measured so
    // far.
    if (m_clock.isActive() || !m_listener)
        return;
    m_heard.start();
    m_sinceTick.start();
    m_lastTick = QDateTime::currentDateTime();
    m_clock.start();
    // The first time a record is started for this Listener; after a pause the same one is resumed.
    if (std::exchange(m_listener->wasHeard, true))
        change([](BookPtr book, ReadRecord record) { return BookOnRead::durationRecordResume(book, record); });
    else
        change([](BookPtr book, ReadRecord) { return BookOnRead::durationRecordStart(book, kListening); });
}

void ListeningTime::pause()
{
    if (!m_clock.isActive())
        return;
    // The stretch since the last tick is looked at before the record is paused, or a sleep or a
    // new minute in it would be missed.
    tick();
    m_clock.stop();
    change([](BookPtr, ReadRecord record) { return BookOnRead::durationRecordPause(record); });
}

void ListeningTime::tick()
{
    const QDateTime now = QDateTime::currentDateTime();
    const qint64 heard = m_sinceTick.restart();
    const QDateTime before = std::exchange(m_lastTick, now);
    // Example: the last tick was at 10:00:00, it is now 10:30:10, and m_sinceTick says 10 seconds.
    // The difference is 30 minutes, so the time from 10:00:00 to 10:30:00 is skipped. A clock that
    // was set back gives a negative difference and skips nothing.
    if (before.msecsTo(now) - heard > kSlept) {
        change([=](BookPtr book, ReadRecord record) {
            return BookOnRead::durationRecordSkip(book, record, before, now.addMSecs(-heard));
        });
    }
    // The record is updated once the minute has changed, as from 10:00:55 to 10:01:05, and not at
    // each tick.
    if (before.time().minute() == now.time().minute())
        return;
    change([=](BookPtr book, ReadRecord record) {
        return BookOnRead::durationRecordUpdate(book, record, now, record.isCross(now));
    });
}

void ListeningTime::keepPlace(int chapter, double progress, const BookProps::Place& words)
{
    // Restarting counts each stretch once. During a pause m_heard runs on, so its value is
    // ignored, and begin() restarts it.
    const qint64 heard = m_clock.isActive() ? m_heard.restart() : 0;
    const std::pair place(chapter, progress);
    // The new place is remembered even where time was heard and the comparison alone wouldn't stop
    // the write.
    if (!m_listener || (std::exchange(m_listener->place, place) == place && heard == 0))
        return;
    const ChapterPtr spoken = m_listener->book->chapters.value(chapter);
    if (!spoken)
        return;
    const auto work = [=, listener = m_listener]() -> Task<> {
        return [](std::shared_ptr<Listener> listener, ChapterPtr chapter, qint64 heard, double progress,
                   BookProps::Place words) -> Task<> {
            if (!listener->isGone)
                co_await saveOrTell(QStringLiteral("read_place"),
                    Dbm::speechRecord().record(listener->book->bookUrl, listener->book->name, chapter, heard, progress, words));
        }(listener, spoken, heard, progress, words);
    };
    start(m_writes.run(work), QStringLiteral("keeping the place of the voice"));
}

Task<> ListeningTime::written() { co_await m_writes.turn(); }

void ListeningTime::forget()
{
    // Not by pause(), which would queue one more change of the record.
    m_clock.stop();
    const auto listener = std::exchange(m_listener, nullptr);
    if (!listener)
        return;
    // Writes that still wait see this and do nothing. One that is already running is followed by
    // the removal below, as that waits in the same queue.
    listener->isGone = true;
    // A sentence may have been kept while the book was on its way out.
    const auto work = [url = listener->book->bookUrl]() -> Task<> {
        return [](QString url) -> Task<> {
            co_await Dbm::speechRecord().remove(url);
            co_await Dbm::readRecord().remove(url);
        }(url);
    };
    start(m_writes.run(work), QStringLiteral("forgetting a removed book"));
}

}
