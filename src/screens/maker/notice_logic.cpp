/*
 * Loads notices and announcements one after the other and gives QML a short form of each. The
 * short lists keep the order of the full ones, so an index from the page fits both.
 */
#include "screens/maker/notice_logic.h"

#include "screens/maker/maker_list.h"
#include "ui/dialogs/app_dialog.h"
#include "ui/web/open_link.h"

namespace reader {

QVariantList NoticeLogic::shown(const QList<DialogOptions>& options)
{
    QVariantList list;
    // The cut comes before the white space is collapsed, so a preview may have fewer than 200
    // characters.
    for (const DialogOptions& each : options)
        list.append(QVariantMap {{"title", each.title}, {"message", each.message.left(200).simplified()}});
    return list;
}

// One of them may be missing. Until both have come, the page shows the old ones.
PageTask<> NoticeLogic::load()
{
    QList<DialogOptions> loaded[2];
    std::exception_ptr error;
    for (const auto& [link, list] : {std::pair(NetLink::notices, &loaded[0]), std::pair(NetLink::dialogs, &loaded[1])}) {
        try {
            *list = co_await loadMakerList<DialogOptions>(link);
        } catch (...) {
            // Kept for later, so that a failure of the first list does not stop the second.
            error = std::current_exception();
        }
    }
    m_notices = loaded[0];
    m_announcements = loaded[1];
    emit changed();
    // Fails only if there is nothing to show: when the notices fail but three announcements come,
    // the error is dropped.
    if (error && m_notices.isEmpty() && m_announcements.isEmpty())
        std::rethrow_exception(error);
}

void NoticeLogic::openNotice(int index) const { openWeb(m_notices.at(index).messageUrl, m_notices.at(index).title); }

void NoticeLogic::openAnnouncement(int index) const
{
    start(showAppDialog(m_announcements.at(index), DialogCheck::none), QStringLiteral("showing an announcement"));
}

}
