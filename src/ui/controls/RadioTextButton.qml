// One of several choices:
//   RadioTextButton { label: …; value: 1; groupValue: logic.sort; onChanged: value => logic.sort = value }
import QtQuick
import Reader.Ui

PressArea {
    id: button

    property var groupValue
    property string label
    property var value

    // Also when it is the chosen one already.
    signal changed(var value)

    Accessible.name: label
    chosen: value === groupValue
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    opacity: enabled ? 1 : 0.38
    rightPadding: 8
    role: Accessible.RadioButton
    verticalPadding: 12

    background: Rectangle {
        color: "transparent"
        radius: Theme.radius

        StateLayer {
            control: button
        }
    }
    contentItem: Row {
        spacing: 4

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            color: button.chosen ? Theme.primary : Theme.onSurfaceVariant
            name: button.chosen ? "radio_button_checked" : "radio_button_unchecked"
            size: 18
        }
        AppText {
            anchors.verticalCenter: parent.verticalCenter
            text: button.label
        }
    }

    onClicked: changed(value)
}
