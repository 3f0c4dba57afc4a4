// A colour to choose. The chosen one has a check mark.
import QtQuick
import Reader.Ui

PressArea {
    id: swatch

    property color color
    // By how bright the colour looks.
    readonly property color foreground: Math.sqrt(0.299 * color.r * color.r + 0.587 * color.g * color.g + 0.114 * color.b * color.b) < 0.66 ? "white" : "black"
    property real radius: 0

    Accessible.name: color.toString()
    role: Accessible.RadioButton

    background: Rectangle {
        color: swatch.color
        radius: swatch.radius

        StateLayer {
            color: swatch.foreground
            control: swatch
        }
    }
    contentItem: Item {
        Icon {
            anchors.centerIn: parent
            color: swatch.foreground
            name: "check"
            opacity: swatch.chosen ? 1 : 0
            size: 12

            Behavior on opacity  {
                NumberAnimation {
                    duration: 250
                }
            }
        }
    }
}
