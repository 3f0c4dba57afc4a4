// How far a long job is, or what failed in it, as a line above the books.
import QtQuick
import Reader.Screens
import Reader.Ui

Item {
    id: bar

    // A LongJob.
    required property LongJob job

    height: visible ? 40 : 0
    visible: job.shown

    PressArea {
        id: line
        Accessible.name: bar.job.text
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        enabled: !bar.job.running
        horizontalPadding: 12

        background: Rectangle {
            clip: true
            color: Theme.surfaceContainerHigh
            radius: Theme.radius

            Rectangle {
                color: Qt.alpha(Theme.primary, 0.2)
                height: parent.height
                radius: parent.radius
                visible: bar.job.running
                width: parent.width * bar.job.progress
            }
            StateLayer {
                control: line
            }
        }
        contentItem: AppText {
            color: Theme.onSurface
            elide: Text.ElideRight
            font.pixelSize: 12
            maximumLineCount: 1
            rightPadding: 36
            text: bar.job.text
            verticalAlignment: Text.AlignVCenter
        }

        onClicked: bar.job.open()
    }
    IconButton {
        anchors.right: line.right
        anchors.verticalCenter: parent.verticalCenter
        label: Trans.tr(bar.job.running ? "common_cancel" : "common_close")
        symbol: "close"

        onClicked: bar.job.close()
    }
}
