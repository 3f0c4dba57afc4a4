// A round button that shows a colour, perhaps with a letter on it. The chosen one stands in a ring.
import QtQuick
import Reader.Ui

PressArea {
    id: swatch

    property color color
    property color foreground
    property string label

    Accessible.name: label
    implicitHeight: 36
    implicitWidth: 36

    background: Rectangle {
        border.color: swatch.chosen ? Theme.primary : Theme.outlineVariant
        border.width: swatch.chosen ? 3 : 1
        color: swatch.color
        radius: height / 2

        StateLayer {
            control: swatch
        }
    }
    contentItem: AppText {
        color: swatch.foreground
        horizontalAlignment: Text.AlignHCenter
        text: swatch.text
        verticalAlignment: Text.AlignVCenter
    }
}
