/*
 * Sums up the reading records of one book and offers actions on it. Records are found by name, so
 * load runs at the start, when the name changes, after records are removed and when the user
 * returns from reading. The invokable methods hand a private coroutine to startForUser, with a
 * label for the action.
 */
#include "screens/duration/read_book_logic.h"

#include "base/screen.h"
#include "base/user_action.h"
#include "model/read_record.h"
#include "screens/duration/duration_texts.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"
#include "ui/navigation/get_navigation_ext.h"

namespace reader {

void ReadBookLogic::onInit()
{
    // Without a book in the argument, m_book stays as it was built.
    if (const auto given = argument<BookPtr>().value_or(nullptr))
        m_book.follow(FollowedBook::copyOf(*given));
}

void ReadBookLogic::onReady()
{
    // Any change updates the book's own properties, but the records depend on the name alone.
    connect(&m_book, &FollowedBook::changed, this, [this](const BookFields& before) {
        emit changed();
        if (before.name != m_book->name)
            m_reload.now();
    });
    m_reload.now();
}

PageTask<> ReadBookLogic::load()
{
    const QList<ReadRecord> records = co_await Dbm::readRecord().getRecordsByBookName(m_book->name);
    // Cleared after the wait, so the old days stay in place while the records are fetched.
    m_days.clear();
    m_startTips = m_lastTips = m_longestText = QStringLiteral("--");
    qint64 total = 0;
    DateDuration longest;
    for (const ReadRecord& record : records) {
        const DateDuration day {QDate(int(record.year), int(record.month), int(record.day)), record.duration};
        m_days.append(day);
        total += day.duration;
        // Of equally long days the first wins: with 30, 50 and 50 minutes it is the second day.
        if (day.duration > longest.duration)
            longest = day;
    }
    // The first and last records give the start and end, which relies on the records coming oldest
    // first. Without records the dashes stay.
    if (!records.isEmpty()) {
        const QDateTime last = QDateTime::fromMSecsSinceEpoch(records.last().startTime);
        const bool isThisYear = last.date().year() == QDate::currentDate().year();
        m_startTips = monthOf(records.first().startTime) + Trans::tr("duration_readStart");
        m_lastTips = Trans::tr("duration_readStart").trimmed() + " ▪ " + DateTimeExt::format(last, isThisYear ? "MMM" : "y");
        m_longestText = DateTimeExt::format(longest.date.startOfDay(), "yMMMd");
    }
    // Part minutes are dropped: 5,400,000 ms is 90 minutes and gives 1 hour and 30 minutes, while
    // 59,999 ms gives 0 minutes.
    m_total = hoursAndMinutes(total);
    m_longest = hoursAndMinutes(longest.duration);
    emit loaded();
}

void ReadBookLogic::markAsReading() { startForUser(mark(BookReadStatus::reading), QStringLiteral("duration_status_reading")); }

void ReadBookLogic::markAsFinished() { startForUser(mark(BookReadStatus::finished), QStringLiteral("duration_status_finished")); }

PageTask<> ReadBookLogic::mark(BookReadStatus status)
{
    // A book that isn't stored can't keep a status.
    if (co_await Dbm::book().markRead(m_book->copyWith(), status) == 0)
        Screen::shared().toast(Trans::joined({u'<' + m_book->name + u'>', Trans::tr("book_deleted")}));
}

void ReadBookLogic::removeRecords() { startForUser(remove(), QStringLiteral("common_delete")); }

PageTask<> ReadBookLogic::remove()
{
    // Copied before the question, as the book may be renamed while the dialog is open. What is
    // removed is the name the user agreed to.
    const QString name = m_book->name;
    const QString question = Trans::tr("duration_deleteTips", {{"m", name}});
    if (!co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_return;
    co_await Dbm::readRecord().removeByName(name);
    m_reload.now();
}

void ReadBookLogic::toRead() { startForUser(read(), QStringLiteral("duration_read")); }

PageTask<> ReadBookLogic::read()
{
    // The stored book is preferred; the page's own copy serves when none has that name.
    BookPtr book = co_await Dbm::book().getBy(m_book->name);
    if (!book)
        book = m_book;
    // A book without an address can't be opened, so nothing happens.
    if (book->bookUrl.isEmpty())
        co_return;
    co_await GetNavigationExt::gotoRead(book);
    // The user is back, and has read longer.
    m_reload.now();
}

}
