// Shows the toasts, above everything else.
import QtQuick
import Reader.Ui

Item {
    id: view
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        color: Toast.kind === 2 ? Theme.error : Theme.inverseSurface
        height: label.height + 20
        opacity: Toast.shown ? 1 : 0
        radius: Theme.radius
        visible: opacity > 0
        width: label.width + 32
        y: Math.max(8, Math.min(view.height - Math.min(80, view.height * 0.12), Toast.floor - 12) - height)

        Behavior on opacity  {
            NumberAnimation {
                duration: 150
            }
        }

        AppText {
            id: label
            Accessible.role: Accessible.Notification
            anchors.centerIn: parent
            color: Toast.kind === 2 ? Theme.onError : Theme.inverseOnSurface
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
            maximumLineCount: 6
            text: Toast.message
            width: Math.min(implicitWidth, view.width - 64, 480)
            wrapMode: Text.Wrap

            // Screen readers say what appears, not what changes its text.
            Connections {
                function onChanged() {
                    label.visible = !Toast.shown;
                    label.visible = true;
                }

                target: Toast
            }
        }
    }
}
