/*
 * Shows the first due notice as a single line of text. load() waits a second, fetches the notices
 * and keeps the first that is due, along with the time. open() and close() both take it away
 * again, and changed() tells the view to read text() anew.
 */
#include "screens/shelf/shelf_notice.h"

#include "screens/maker/maker_list.h"
#include "store/dbm.h"
#include "store/dialog_record_dbm.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/web/open_link.h"

#include <QDateTime>

namespace reader {

QString ShelfNotice::text() const
{
    if (!m_notice)
        return {};
    const bool hasBoth = !m_notice->title.isEmpty() && !m_notice->message.isEmpty();
    return (m_notice->title + (hasBoth ? u": "_qs : QString()) + m_notice->message).simplified();
}

PageTask<> ShelfNotice::load()
{
    if (!NetLink::areSet())
        co_return;
    // The first frame goes before the network.
    co_await sleepFor(std::chrono::seconds(1));
    const auto due = co_await verifyDialogOptions(co_await loadMakerList<DialogOptions>(NetLink::notices));
    if (due.isEmpty())
        co_return;
    m_notice = due.first();
    m_shownAt = QDateTime::currentMSecsSinceEpoch();
    emit changed();
}

void ShelfNotice::open()
{
    // Copied out first, because close() drops the notice together with its link.
    const QString link = m_notice ? m_notice->messageUrl : QString();
    close();
    if (!link.isEmpty())
        start(openLinkUrl(link), QStringLiteral("opening a notice"));
}

void ShelfNotice::close()
{
    if (!m_notice)
        return;
    // The exchange empties m_notice before the record is stored, so a second close() returns early
    // and the showing is noted once.
    DialogRecord record = *std::exchange(m_notice, std::nullopt)->record;
    record.recordClose(m_shownAt);
    start(Dbm::dialogRecord().update(record), QStringLiteral("noting a notice"));
    emit changed();
}

}
