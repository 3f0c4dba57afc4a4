// Keeps the user from everything below it while something runs.
import QtQuick
import Reader.Ui

FocusScope {
    id: panel
    focus: true

    Keys.onBacktabPressed: cancelButton.forceActiveFocus(Qt.BacktabFocusReason)
    Keys.onEscapePressed: event => {
        if (!event.isAutoRepeat)
            BusyOverlay.cancel();
    }
    Keys.onTabPressed: cancelButton.forceActiveFocus(Qt.TabFocusReason)

    Rectangle {
        anchors.fill: parent
        color: "#40000000"
    }
    MouseArea {
        acceptedButtons: Qt.AllButtons
        anchors.fill: parent
        hoverEnabled: true

        onWheel: wheel => wheel.accepted = true
    }
    // Files that are dropped come to nothing.
    DropArea {
        anchors.fill: parent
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
            AppButton {
                id: cancelButton
                anchors.horizontalCenter: parent.horizontalCenter
                enabled: !BusyOverlay.cancelled
                text: Trans.tr("common_cancel")
                visible: BusyOverlay.cancellable

                Keys.onBacktabPressed: {
                }
                Keys.onTabPressed: {
                }
                onClicked: BusyOverlay.cancel()
            }
        }
    }
}
