// Keeps the user from everything below it while something runs.
import QtQuick
import Reader.Ui

Rectangle {
    color: "#40000000"

    MouseArea {
        acceptedButtons: Qt.AllButtons
        anchors.fill: parent
        hoverEnabled: true

        onWheel: wheel => wheel.accepted = true
    }
    Rectangle {
        anchors.centerIn: parent
        color: Theme.surfaceContainerHigh
        height: column.height + 40
        radius: Theme.dialogRadius
        width: Math.max(96, column.width + 40)

        Column {
            id: column
            anchors.centerIn: parent
            spacing: 12

            ProgressRing {
                anchors.horizontalCenter: parent.horizontalCenter
                progress: BusyOverlay.progress
                running: BusyOverlay.shown
            }
            AppText {
                anchors.horizontalCenter: parent.horizontalCenter
                horizontalAlignment: Text.AlignHCenter
                text: BusyOverlay.message
                visible: text !== ""
                width: Math.min(implicitWidth, 240)
                wrapMode: Text.Wrap
            }
        }
    }
}
