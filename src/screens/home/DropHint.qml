// Says what can be dropped on the window.
import QtQuick
import Reader.Ui

Item {
    id: hint
    Rectangle {
        anchors.fill: parent
        color: Theme.surface
        opacity: 0.9
    }
    Rectangle {
        anchors.fill: parent
        anchors.margins: 16
        border.color: Theme.primary
        border.width: 2
        color: "transparent"
        radius: Theme.dialogRadius
    }
    Column {
        anchors.centerIn: parent
        spacing: 16

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            color: Theme.primary
            name: "library_add"
            size: 64
        }
        AppText {
            anchors.horizontalCenter: parent.horizontalCenter
            font.pixelSize: 16
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr("common_importTips")
            width: Math.min(implicitWidth, hint.width - 80)
            wrapMode: Text.Wrap
        }
    }
}
