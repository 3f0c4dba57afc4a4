// The veil that shows that a control is hovered, pressed or focused.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    required property T.AbstractButton control

    anchors.fill: parent
    color: Theme.onSurface
    opacity: control.down ? 0.12 : control.visualFocus ? 0.1 : control.hovered && control.enabled ? 0.08 : 0
    radius: parent.radius

    Behavior on opacity  {
        NumberAnimation {
            duration: 100
        }
    }
}
