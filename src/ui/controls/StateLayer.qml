// Shows that a control is hovered, pressed or focused. What shows it is made with the first of these: most controls are left
// alone.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Loader {
    id: over

    property color color: Theme.onSurface
    required property T.AbstractButton control
    property real radius: parent.radius
    readonly property bool wanted: control.hovered || control.down || control.visualFocus

    active: false
    anchors.fill: parent

    sourceComponent: Item {
        Rectangle {
            property bool begun: false

            anchors.fill: parent
            color: over.color
            opacity: !begun ? 0 : over.control.down ? 0.12 : over.control.hovered && over.control.enabled ? 0.08 : 0
            radius: over.radius

            Behavior on opacity  {
                NumberAnimation {
                    duration: 100
                }
            }

            Component.onCompleted: begun = true
        }
        // Light and dark: on any ground, pictures too, one of them stands out.
        Rectangle {
            anchors.fill: parent
            border.color: Theme.onSurface
            border.width: 2
            color: "transparent"
            radius: over.radius
            visible: over.control.visualFocus

            Rectangle {
                anchors.fill: parent
                anchors.margins: 2
                border.color: Theme.surface
                border.width: 2
                color: "transparent"
                radius: Math.max(0, over.radius - 2)
            }
        }
    }

    // It stays, so that it can fade away.
    onWantedChanged: {
        if (wanted)
            active = true;
    }
}
