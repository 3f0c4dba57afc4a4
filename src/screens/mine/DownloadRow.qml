// A download: what it is, how far it is, and the buttons that stop, resume and remove it.
import QtQuick
import Reader.Ui

ListCell {
    id: row

    readonly property var colors: ({
            "running": [Theme.primary, Theme.primaryContainer],
            "paused": [Theme.tertiary, Theme.tertiaryContainer],
            "failed": [Theme.error, Theme.errorContainer],
            "canceled": [Theme.error, Theme.errorContainer],
            "complete": Theme.dark ? ["#a5d6a7", "#1b5e20"] : ["#1b5e20", "#c8e6c9"]
        })[status] ?? [Theme.secondary, Theme.secondaryContainer]
    required property string name
    required property real progress
    readonly property bool runs: status === "running" || status === "enqueued"
    required property string size
    required property string speed
    required property string status
    required property string statusText
    required property string symbol
    required property string taskId
    required property bool unfinished

    signal close
    signal copy
    signal process

    color: Qt.alpha(Theme.surfaceContainer, 0.5)
    height: 64
    title: name

    leading: Icon {
        color: Theme.onSurfaceVariant
        name: row.symbol
        size: 36
    }
    subtitleView: Row {
        spacing: 6
        topPadding: 4

        TagWidget {
            color: row.colors[1]
            text: row.statusText
            textColor: row.colors[0]
        }
        TagWidget {
            text: row.size
            visible: text !== ""
        }
        TagWidget {
            text: row.speed
            visible: text !== ""
        }
    }
    titleView: PressArea {
        Accessible.name: Trans.tr("common_copyLink") + " " + row.name
        height: 20
        width: parent?.width ?? 0

        contentItem: Item {
            AppText {
                id: nameText
                anchors.verticalCenter: parent.verticalCenter
                elide: Text.ElideMiddle
                maximumLineCount: 1
                text: row.name
                width: Math.min(implicitWidth, parent.width - copyText.width - 8)
            }
            AppText {
                id: copyText
                anchors.left: nameText.right
                anchors.leftMargin: 8
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.primary
                font.pixelSize: 11
                text: Trans.tr("common_copyLink")
            }
        }

        onClicked: row.copy()
    }
    trailing: [
        IconButton {
            label: Trans.tr(row.runs ? "mine_download_pause" : "mine_download_start")
            symbol: row.runs ? "pause" : row.status === "paused" ? "play_arrow" : "refresh"

            onClicked: row.process()
            // Its second click would undo the first.
            onDoubleClicked: {
            }
        },
        IconButton {
            label: Trans.tr("common_delete")
            symbol: "close"

            onClicked: row.close()
        }
    ]

    Rectangle {
        anchors.bottom: parent.bottom
        anchors.left: parent.left
        anchors.leftMargin: 12
        anchors.right: parent.right
        anchors.rightMargin: 12
        clip: true
        color: Theme.surfaceContainerHighest
        height: 2
        radius: 1
        visible: row.unfinished

        Rectangle {
            id: bar
            color: Theme.primary
            height: parent.height
            radius: 1
            width: parent.width * (row.progress > 0 ? row.progress : row.runs ? 0.3 : 0)

            // Nobody knows how long it takes.
            NumberAnimation on x  {
                from: -0.3 * row.width
                loops: Animation.Infinite
                running: row.visible && row.runs && row.progress <= 0
                to: row.width

                onRunningChanged: if (!running)
                    bar.x = 0
            }
        }
    }
}
