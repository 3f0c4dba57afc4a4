/*
 * Shows the books that were read, filtered by status, and lets the user delete their records. Data
 * takes one path: load() fills m_records from the database, then show() filters them into m_shown,
 * counts them and emits changed(). The status and the two visibility switches only run show()
 * again, so they cost no query. A ShelfEvent asks for a new load. Deleting asks for confirmation
 * until the user has agreed once, and setManaging() makes it ask again.
 */
#include "screens/duration/read_books_logic.h"

#include "base/enum_names.h"
#include "base/events.h"
#include "base/screen.h"
#include "screens/duration/duration_texts.h"
#include "store/dbm.h"
#include "store/read_record_dbm.h"

namespace reader {

void ReadBooksLogic::onInit() { setStatus(parameter(QStringLiteral("type")).value_or(QString())); }

void ReadBooksLogic::onReady()
{
    m_reload.now();
    follow<ShelfEvent>([this](const ShelfEvent&) { m_reload.soon(); });
}

QString ReadBooksLogic::status() const { return enumName(m_status); }

void ReadBooksLogic::setStatus(const QString& name)
{
    // An unknown or empty name means all books, so a page opened without a type starts unfiltered.
    m_status = enumFromName<ReadRecordStatus>(name).value_or(ReadRecordStatus::all);
    show();
}

void ReadBooksLogic::setManaging(bool managing)
{
    m_isManaging = managing;
    m_isDeleteConfirmed = false;
    emit changed();
}

Actions ReadBooksLogic::menu()
{
    // A pointer to member lets one helper serve both switches. show() emits changed(), on which
    // the menu is read again with its new labels.
    const auto toggle = [this](bool ReadBooksLogic::* flag) {
        return [this, flag] {
            this->*flag = !(this->*flag);
            show();
        };
    };
    return {
        {m_isManaging ? "common_exitManage" : "common_manage", "checklist", [this] { setManaging(!m_isManaging); }},
        {m_showsHidden ? "duration_book_hideHidden" : "duration_book_showHidden", m_showsHidden ? "visibility_off" : "visibility",
            toggle(&ReadBooksLogic::m_showsHidden)},
        {m_showsOffShelf ? "duration_book_hideNoShelf" : "duration_book_showNoShelf",
            m_showsOffShelf ? "playlist_remove" : "playlist_add", toggle(&ReadBooksLogic::m_showsOffShelf)},
    };
}

void ReadBooksLogic::removeRecords(const QString& bookName) { startForUser(remove(bookName), QStringLiteral("common_delete")); }

PageTask<> ReadBooksLogic::remove(QString bookName)
{
    const QString question = Trans::tr("duration_deleteTips", {{"m", bookName}});
    // Once confirmed, the left side is false and no dialog opens. A refusal leaves the flag unset,
    // so the next deletion asks again.
    if (!m_isDeleteConfirmed && !co_await Screen::shared().confirm(Trans::tr("common_confirmDelete"), question))
        co_return;
    m_isDeleteConfirmed = true;
    co_await Dbm::readRecord().removeByName(bookName);
}

PageTask<> ReadBooksLogic::load()
{
    m_records = co_await Dbm::readRecord().getRecordsGroupByBook();
    show();
}

void ReadBooksLogic::show()
{
    m_counts = {0, 0, 0};
    QList<ReadRecord> shown;
    for (const ReadRecord& record : std::as_const(m_records)) {
        const Book& book = *record.book;
        // The two tests are separate: a book that is off the shelf and in a hidden group appears
        // only with both switches on.
        if ((!book.shelf && !m_showsOffShelf) || (book.isInHiddenGroup && !m_showsHidden))
            continue;
        const ReadRecordStatus status = book.isRead() ? ReadRecordStatus::finished : ReadRecordStatus::read;
        // Counted before the status filter, so the numbers don't depend on the status in view. Two
        // unfinished and three finished books give {5, 2, 3}.
        ++m_counts[int(ReadRecordStatus::all)];
        ++m_counts[int(status)];
        if (m_status == ReadRecordStatus::all || m_status == status)
            shown.append(record);
    }
    m_shown.setRecords(shown);
    emit changed();
}

QString ReadBooksLogic::tipOf(const ReadRecord& record)
{
    return record.book->isRead() ? monthOf(record.endTime) + Trans::tr("duration_readFinished")
                                 : monthOf(record.startTime) + Trans::tr("duration_readStart");
}

}
