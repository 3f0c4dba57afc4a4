// The badge over the pages while something is downloaded or cached. It can be dragged aside, and opens the list.
import QtQuick
import Reader.Ui

Item {
    id: area

    // Where the user has put it; at first above the floating player, away from the buttons at the right end of rows.
    property point place: Qt.point(0, height - 300)

    visible: running.count > 0 && !Navigator.current.startsWith("/read3rd")

    ProgressingFloat {
        id: running
    }
    PressArea {
        id: badge

        readonly property string route: running.isDownload ? "/mine/download" : "/mine/cacheBook"

        Accessible.name: Trans.tr(running.isDownload ? "mine_main_download" : "mine_main_cacheBook") + " " + running.count
        height: 36
        objectName: "badge"
        width: 36
        x: Math.max(20, Math.min(area.place.x, area.width - 56))
        y: Math.max(20, Math.min(area.place.y, area.height - 100))

        background: Item {
            Rectangle {
                anchors.centerIn: parent
                color: Qt.rgba(0, 0, 0, 0.12)
                height: 42
                radius: 21
                width: 42
            }
            Rectangle {
                anchors.fill: parent
                color: Theme.onPrimary
                radius: 18

                StateLayer {
                    control: badge
                }
            }
        }
        contentItem: Item {
            ProgressRing {
                anchors.fill: parent
                progress: running.progress
                stroke: 3
            }
            Icon {
                anchors.centerIn: parent
                color: Theme.primary
                name: running.isDownload ? "download" : "book"
                opacity: 0.2
                size: 22
            }
            AppText {
                anchors.centerIn: parent
                color: Theme.primary
                font.pixelSize: 12
                font.weight: Font.Bold
                text: running.count
            }
        }

        onClicked: {
            if (Navigator.exists(route) && !Navigator.isRoute(route))
                Navigator.open(route);
        }

        DragHandler {
            property point start

            target: null

            onActiveChanged: start = Qt.point(badge.x, badge.y)
            onTranslationChanged: {
                if (active)
                    area.place = Qt.point(start.x + translation.x, start.y + translation.y);
            }
        }
    }
}
