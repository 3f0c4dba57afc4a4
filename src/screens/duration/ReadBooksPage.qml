// Every book that was read, with the time spent with it.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ReadBooksLogic logic

    focus: true
    title: Trans.tr("duration_title")

    actions: PopoverButton {
        label: Trans.tr("common_moreCommand")
        symbol: "more_vert"

        popover: ActionMenu {
            actions: page.logic.menu
        }
    }

    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Escape && logic.managing;
        if (event.accepted)
            logic.managing = false;
    }

    Binding {
        property: "inSight"
        target: page.logic.reload
        value: page.visible
    }
    Segments {
        id: statuses
        anchors.horizontalCenter: parent.horizontalCenter
        texts: ["all", "reading", "finished"].map((status, index) => Trans.tr("duration_status_" + status) + "(" + page.logic.counts[index] + ")")
        value: page.logic.status
        values: ["all", "read", "finished"]

        onChosen: status => page.logic.status = status
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: statuses.bottom
        focus: true
        gradual: true
        itemHeight: 108
        model: page.logic.records
        padding: 16
        reuseItems: true
        width: parent.width

        delegate: PressArea {
            id: tile

            required property var book
            required property string name
            required property string tip
            required property var total

            Accessible.description: time.Accessible.name + ", " + tip
            Accessible.name: name
            leftPadding: 16
            rightPadding: 8

            background: Rectangle {
                color: Qt.alpha(Theme.surfaceContainerLow, 0.5)
                radius: Theme.radius

                StateLayer {
                    control: tile
                    visible: !page.logic.managing
                }
            }
            contentItem: Item {
                Column {
                    anchors.left: parent.left
                    anchors.right: cover.left
                    anchors.rightMargin: 12
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 6

                    DurationText {
                        id: time
                        numberSize: 24
                        parts: tile.total
                    }
                    AppText {
                        elide: Text.ElideRight
                        text: tile.name
                        width: parent.width
                    }
                    AppText {
                        color: Theme.onSurfaceVariant
                        font.pixelSize: 12
                        text: tile.tip
                    }
                }
                CoverWidget {
                    id: cover
                    anchors.right: remove.left
                    anchors.verticalCenter: parent.verticalCenter
                    book: tile.book
                    height: 92
                    width: 60.72
                }
                IconButton {
                    id: remove
                    anchors.right: parent.right
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.error
                    label: Trans.tr("common_delete") + " " + tile.name
                    symbol: "delete"
                    visible: page.logic.managing
                    width: visible ? implicitWidth : 0

                    onClicked: page.logic.removeRecords(tile.name)
                }
            }

            onClicked: {
                if (!page.logic.managing)
                    Navigator.open("/mine/readBook", book);
            }
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "timer"
        load: page.logic.reload
        title: Trans.tr("duration_noRecords")
        visible: grid.count === 0
    }
}
