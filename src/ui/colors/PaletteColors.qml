// The preset colours as round swatches.
import QtQuick
import Reader.Ui

Flickable {
    id: picker

    property color color
    readonly property var colors: ["#F44336", "#E91E63", "#9C27B0", "#673AB7", "#3F51B5", "#2196F3", "#03A9F4", "#00BCD4", "#009688", "#4CAF50", "#8BC34A", "#CDDC39", "#FFEB3B", "#FFC107", "#FF9800", "#FF5722", "#674F55", "#9E9E9E", "#607D8B", "#000000"]

    signal picked(color color)

    boundsBehavior: Flickable.StopAtBounds
    clip: true
    contentHeight: grid.height + 16

    Grid {
        id: grid

        readonly property real side: (picker.width - 16 - (columns - 1) * spacing) / columns

        columns: Math.max(1, Math.floor((picker.width - 16) / 64))
        spacing: 8
        x: 8
        y: 8

        Repeater {
            model: picker.colors

            Item {
                required property color modelData

                height: grid.side
                width: grid.side

                // Its shadow, softer to the outside.
                Repeater {
                    model: 5

                    Rectangle {
                        required property int index

                        anchors.fill: swatch
                        anchors.margins: 1 - index
                        color: Qt.alpha(swatch.color, 0.16)
                        radius: Math.min(30 + index, height / 2)

                        transform: Translate {
                            x: 1
                            y: 2
                        }
                    }
                }
                ColorSwatch {
                    id: swatch
                    anchors.fill: parent
                    anchors.margins: 8
                    chosen: Qt.colorEqual(picker.color, color)
                    color: modelData
                    radius: Math.min(30, height / 2)

                    onClicked: picker.picked(color)
                }
            }
        }
    }
}
