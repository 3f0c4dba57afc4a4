// An on/off switch.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.Switch {
    id: control

    // Its height; small ones stand in rows.
    property real size: 26

    Accessible.name: text
    focusPolicy: Qt.TabFocus
    hoverEnabled: true
    implicitHeight: size + 6
    implicitWidth: indicator.width
    opacity: enabled ? 1 : 0.38

    indicator: Rectangle {
        anchors.centerIn: parent
        border.color: Theme.outline
        border.width: control.checked ? 0 : 1.5
        color: control.checked ? Theme.primary : Theme.surfaceContainerHighest
        height: control.size
        radius: height / 2
        width: Math.round(1.7 * height)

        Rectangle {
            readonly property real gap: control.size * (control.checked ? 0.12 : 0.19)
            readonly property real side: control.size * (control.checked || control.down ? 0.77 : 0.54)

            anchors.verticalCenter: parent.verticalCenter
            color: control.checked ? Theme.onPrimary : Theme.outline
            height: side
            radius: side / 2
            width: side
            x: control.visualPosition * (parent.width - side - 2 * gap) + gap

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
