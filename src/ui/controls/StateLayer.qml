// Shows that a control is hovered, pressed or focused.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Item {
    id: layer

    property color color: Theme.onSurface
    required property T.AbstractButton control
    property real radius: parent.radius

    anchors.fill: parent

    Rectangle {
        anchors.fill: parent
        color: layer.color
        opacity: layer.control.down ? 0.12 : layer.control.hovered && layer.control.enabled ? 0.08 : 0
        radius: layer.radius

        Behavior on opacity  {
            NumberAnimation {
                duration: 100
            }
        }
    }
    // Light and dark: on any ground, pictures too, one of them stands out.
    Rectangle {
        anchors.fill: parent
        border.color: layer.color
        border.width: 2
        color: "transparent"
        radius: layer.radius
        visible: layer.control.visualFocus

        Rectangle {
            anchors.fill: parent
            anchors.margins: 2
            border.color: Theme.surface
            border.width: 2
            color: "transparent"
            radius: Math.max(0, layer.radius - 2)
        }
    }
}
