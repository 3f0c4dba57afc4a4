// Shows the toasts, above everything else.
import QtQuick
import Reader.Ui

Item {
    Rectangle {
        anchors.bottom: parent.bottom
        anchors.bottomMargin: Math.min(80, parent.height * 0.12)
        anchors.horizontalCenter: parent.horizontalCenter
        color: Toast.kind === 2 ? Theme.error : Theme.inverseSurface
        height: label.height + 20
        opacity: Toast.shown ? 1 : 0
        radius: Theme.radius
        visible: opacity > 0
        width: label.width + 32

        Behavior on opacity  {
            NumberAnimation {
                duration: 150
            }
        }

        AppText {
            id: label
            Accessible.name: text
            Accessible.role: Accessible.AlertMessage
            anchors.centerIn: parent
            color: Toast.kind === 2 ? Theme.onError : Theme.inverseOnSurface
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
            maximumLineCount: 6
            text: Toast.message
            width: Math.min(implicitWidth, parent.parent.width - 64, 480)
            wrapMode: Text.Wrap
        }
    }
}
