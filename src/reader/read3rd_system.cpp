/*
 * Starts and ends the reading screen and looks at the clock every second in between. begin() sets
 * up events, speech, preferences and the timer; each tick() counts down the wake lock, finds out
 * whether the computer slept, and brings the status and the reading record up to date when the
 * minute changes. Changes to the record pass through changeRecord(), which runs them one after
 * another, so the order in which they are asked for is the order in which they count.
 */
#include "reader/read3rd_system.h"

#include "base/global.h"
#include "base/screen.h"
#include "base/user_action.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "reader/reader3rd_logic.h"
#include "reader/screen_reader.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "store/book_dbm.h"
#include "store/dbm.h"

#include <QDir>

namespace reader {

using namespace std::chrono_literals;

namespace {

// In seconds. Up to then back() closes without a question.
constexpr qint64 kOfferShelfAfter = 3 * 60;
// Clocks that differ by more were set, or the computer slept.
constexpr qint64 kSlept = 3000;

// Linux gives the charge as a text in percent: "87" with a line break becomes 0.87. The first
// battery that can be read counts; without one there is no value.
std::optional<double> readBattery()
{
    const QDir supplies(QStringLiteral("/sys/class/power_supply"));
    for (const QString& name : supplies.entryList({QStringLiteral("BAT*")}, QDir::Dirs | QDir::NoDotAndDotDot)) {
        QFile capacity(supplies.filePath(name + u"/capacity"_qs));
        if (capacity.open(QIODevice::ReadOnly))
            return capacity.readAll().trimmed().toDouble() / 100;
    }
    return {};
}

// Large ones, in place of the zones of the page: NarrationButtons.qml.
bool hasButtons() { return ScreenReader::shared().isActive() && PrefsReadLayout::narrationButton(); }

}

Read3rdSystem::Read3rdSystem(Reader3rdLogic& reader) : ReaderPart(reader)
{
    m_tick.callOnTimeout([this] { tick(); });
    // Must run before the first look, which measures by restarting it.
    m_sinceLook.start();
    // It may take the desktop until after the beginning to say so.
    connect(&ScreenReader::shared(), &ScreenReader::changed, this, [this] {
        // Closes the guide to the tap zones that begin() may have opened before the screen reader
        // was known to be active.
        if (hasButtons() && m_reader.panel.panel() == Read3rdPanel::TapArea && !PrefsReadControl::areaShown())
            m_reader.panel.home();
    });
}

void Read3rdSystem::begin()
{
    PrefsOther::lastRead.set({});
    if (m_reader.theme.themes().isEmpty())
        start(m_reader.theme.loadThemes(), QStringLiteral("loading themes"));
    m_reader.events.setupEvents();
    m_reader.speech.begin();
    m_subscriptions.push_back(Prefs::box().onChange([this](const Box::Change& change) { onPref(change.key); }));
    updateStatus(true);
    m_tick.start(1s);
    // First things first: where to tap.
    if (PrefsReadControl::areaShown())
        start(m_reader.theme.checkReader3rd(), QStringLiteral("offering themes"));
    else if (!hasButtons())
        m_reader.panel.show(Read3rdPanel::TapArea);
}

void Read3rdSystem::deinit()
{
    if (m_reader.book()->durChapterIndex >= 0)
        start(m_reader.content.read(), QStringLiteral("saving the position"));
    PrefsOther::lastRead.set({});
    m_tick.stop();
    changeRecord([](BookPtr, ReadRecord record) { return BookOnRead::durationRecordEnd(record); });
    m_reader.wake.release();
    m_subscriptions.clear();
}

void Read3rdSystem::onPref(const QString& key)
{
    // A key without a known preference counts as a change of nothing. The switch has no default,
    // so a compiler can warn when a new kind is added.
    const AnyPref* pref = AnyPref::find(key);
    switch (pref ? pref->changes() : Pkr::nothing) {
    case Pkr::nothing:
        break;
    case Pkr::flip:
        m_reader.panel.applyFlip();
        break;
    case Pkr::autoFlip:
        m_reader.panel.applyAutoReading();
        break;
    case Pkr::pages:
        m_reader.theme.setTheme(true);
        break;
    case Pkr::covers:
        m_reader.content.setTiles();
        break;
    }
}

void Read3rdSystem::back()
{
    // After 179 seconds the visit is still brief, after 180 it isn't. Going on with another book
    // keeps the first opening time, so the count doesn't start anew.
    const bool isBrief = m_openedAt.secsTo(QDateTime::currentDateTime()) < kOfferShelfAfter;
    if (m_reader.book()->shelf || isBrief)
        m_reader.close();
    else
        startForUser(offerShelf(), u"shelf_shiftIn"_qs);
}

PageTask<> Read3rdSystem::offerShelf()
{
    const auto answer = co_await Screen::shared().ask({.title = Trans::tr("read_backTips"),
        .answers = {{Trans::tr("common_confirm")}, {Trans::tr("common_cancel"), Question::Tone::quiet}},
        .large = true});
    // A question closed without an answer leaves the reader open. The first answer puts the book
    // on the shelf and then closes; the second only closes.
    if (!answer)
        co_return;
    if (*answer == 0)
        co_await BookUtils::shift(m_reader.book(), true);
    m_reader.close();
}

void Read3rdSystem::tick()
{
    m_reader.wake.tick();
    // The sleep is looked for first, so its time is taken out before the record is updated. It
    // also forces the update: after sleeping from 10:15 to 11:15 the minute is the same, yet the
    // text is wrong.
    updateStatus(skipSleep());
}

bool Read3rdSystem::skipSleep()
{
    const QDateTime now = QDateTime::currentDateTime();
    // Both clocks start afresh at each look, whatever the result, so they always measure the same
    // stretch. If the wall clock moved on by 600 seconds and the timer by 1, the difference of 599
    // is sleep. A clock that was set back gives a negative difference and isn't.
    const QDateTime before = std::exchange(m_lastLook, now);
    if (before.msecsTo(now) - m_sinceLook.restart() <= kSlept)
        return false;
    changeRecord([=](BookPtr book, ReadRecord record) { return BookOnRead::durationRecordSkip(book, record, before, now); });
    return true;
}

void Read3rdSystem::updateStatus(bool force)
{
    const QDateTime now = QDateTime::currentDateTime();
    const int minute = now.time().minute();
    // Called each second, but the battery is read and the record touched only once a minute unless
    // forced.
    if (minute == m_lastMinute && !force)
        return;
    m_lastMinute = minute;
    m_timeText = now.toString(QStringLiteral("HH:mm"));
    // If the battery can't be read this time, the last known level stays.
    if (const auto level = readBattery())
        m_batteryLevel = level;
    emit statusChanged();
    // Each hour has a record of its own, and no more: the book may have been opened, or come back to, just at the full hour.
    changeRecord([now](BookPtr book, ReadRecord record) {
        return BookOnRead::durationRecordUpdate(book, record, now, record.isCross(now));
    });
}

void Read3rdSystem::changeRecord(RecordChange change)
{
    // The book is taken now and not when its turn comes, so time that waits in the queue still
    // goes to the book with which it was spent.
    const auto run = [record = m_record, book = m_reader.book(), change = std::move(change)]() -> Task<> {
        // The inner coroutine gets everything as parameters, which live in its frame. As captures
        // they would last only as long as the closure. The record is read when the change runs,
        // and so holds the result of the one before.
        return [](std::shared_ptr<ReadRecord> record, BookPtr book, RecordChange change) -> Task<> {
            *record = co_await change(book, *record);
        }(record, book, change);
    };
    start(m_recordChanges.run(run), QStringLiteral("keeping the reading time"));
}

void Read3rdSystem::startRecord()
{
    // The former record is ignored: this begins a new one.
    changeRecord([](BookPtr book, ReadRecord) { return BookOnRead::durationRecordStart(book, 0); });
}

void Read3rdSystem::pauseRecord()
{
    // The screen may have been locked for the sleep, and tell it only now.
    skipSleep();
    changeRecord([](BookPtr, ReadRecord record) { return BookOnRead::durationRecordPause(record); });
}

void Read3rdSystem::resumeRecord()
{
    changeRecord([](BookPtr book, ReadRecord record) { return BookOnRead::durationRecordResume(book, record); });
}

}
