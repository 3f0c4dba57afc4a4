// One of a few choices in a panel; a line runs around the chosen one.
import QtQuick
import Reader.Ui

AppButton {
    id: button
    font.pixelSize: 12
    horizontalPadding: 4
    radius: 8
    role: Accessible.RadioButton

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
