// One of a few choices in a panel; a line runs around the chosen one.
import QtQuick
import Reader.Ui

AppButton {
    id: button

    property bool chosen: false

    Accessible.checkable: true
    Accessible.checked: chosen
    Accessible.role: Accessible.RadioButton
    font.pixelSize: 12
    horizontalPadding: 4
    radius: 8

    background: Rectangle {
        border.color: button.chosen ? Theme.primary : Qt.alpha(Theme.outline, 0.5)
        border.width: button.chosen ? 2 : 1
        color: "transparent"
        radius: button.radius

        StateLayer {
            color: button.foreground
            control: button
            radius: button.radius
        }
    }
}
