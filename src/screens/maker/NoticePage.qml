// What the maker tells all users.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property NoticeLogic logic

    title: Trans.tr("mine_service_notice")

    CollectionView {
        id: list
        anchors.fill: parent
        focus: true
        visible: page.logic.notices.length + page.logic.announcements.length > 0

        CollectionSection {
            model: page.logic.notices
            title: Trans.tr("mine_service_notice")

            delegate: ListCell {
                required property int index
                required property var modelData

                subtitle: modelData.message
                title: modelData.title

                onTap: page.logic.openNotice(index)
            }
        }
        CollectionSection {
            model: page.logic.announcements
            title: Trans.tr("mine_service_announcement")

            delegate: ListCell {
                required property int index
                required property var modelData

                subtitle: modelData.message
                title: modelData.title

                onTap: page.logic.openAnnouncement(index)
            }
        }
    }
    EmptyWidget {
        id: empty
        anchors.fill: parent
        icon: "notifications"
        load: page.logic.reload
        visible: !list.visible
    }
    RefreshView {
        area: list.visible ? list.area : empty
        running: page.logic.reload.running && !page.logic.reload.pending

        onRefresh: page.logic.reload.now()
    }
}
