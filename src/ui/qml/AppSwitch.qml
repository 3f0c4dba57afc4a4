// An on/off switch.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.Switch {
    id: control
    Accessible.name: text
    focusPolicy: Qt.TabFocus
    hoverEnabled: true
    implicitHeight: 32
    implicitWidth: 44
    opacity: enabled ? 1 : 0.38

    indicator: Rectangle {
        anchors.centerIn: parent
        border.color: Theme.outline
        border.width: control.checked ? 0 : 1.5
        color: control.checked ? Theme.primary : Theme.surfaceContainerHighest
        height: 26
        radius: 13
        width: 44

        Rectangle {
            readonly property real side: control.checked || control.down ? 20 : 14

            anchors.verticalCenter: parent.verticalCenter
            color: control.checked ? Theme.onPrimary : Theme.outline
            height: side
            radius: side / 2
            width: side
            x: control.visualPosition * (parent.width - side - 2 * 3 - (control.checked ? 0 : 2)) + 3 + (control.checked ? 0 : 2)

            Behavior on x  {
                enabled: !control.pressed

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
