// The thin scroll bar of lists and scroll areas.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.ScrollBar {
    id: control
    implicitHeight: 10
    implicitWidth: 10
    minimumSize: 0.06
    padding: 2
    visible: size < 1

    contentItem: Rectangle {
        color: Theme.onSurfaceVariant
        implicitHeight: 6
        implicitWidth: 6
        opacity: control.pressed ? 0.8 : control.hovered ? 0.6 : control.active || control.policy === T.ScrollBar.AlwaysOn ? 0.4 : 0
        radius: 3

        Behavior on opacity  {
            NumberAnimation {
                duration: 200
            }
        }
    }
}
