// An on/off switch: AppSwitch { chosen: logic.on; onClicked: logic.on = !logic.on }
import QtQuick
import Reader.Ui

PressArea {
    id: control

    // Its height; small ones stand in rows.
    property real size: 26

    Accessible.name: text
    implicitHeight: size + 6
    implicitWidth: indicator.width
    opacity: enabled ? 1 : 0.38
    role: Accessible.CheckBox

    indicator: Rectangle {
        anchors.centerIn: parent
        border.color: Theme.outline
        border.width: control.chosen ? 0 : 1.5
        color: control.chosen ? Theme.primary : Theme.surfaceContainerHighest
        height: control.size
        radius: height / 2
        width: Math.round(1.7 * height)

        Rectangle {
            readonly property real gap: control.size * (control.chosen ? 0.12 : 0.19)
            readonly property real side: control.size * (control.chosen || control.down ? 0.77 : 0.54)

            anchors.verticalCenter: parent.verticalCenter
            color: control.chosen ? Theme.onPrimary : Theme.outline
            height: side
            radius: side / 2
            width: side
            x: control.chosen ? parent.width - side - gap : gap

            Behavior on x  {
                NumberAnimation {
                    duration: 120
                }
            }
        }
        Rectangle {
            anchors.fill: parent
            anchors.margins: -3
            border.color: Theme.primary
            border.width: 2
            color: "transparent"
            radius: height / 2
            visible: control.visualFocus
        }
    }
}
