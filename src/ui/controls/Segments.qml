// A few values side by side, one of them chosen:
//   Segments { values: [false, true]; texts: ["Page", "Chapter"]; value: logic.on; onChosen: value => logic.on = value }
import QtQuick
import Reader.Ui

Rectangle {
    id: segments

    property var texts: []
    property var value
    property var values: []

    signal chosen(var value)

    color: Theme.surfaceContainerHighest
    implicitHeight: 30
    implicitWidth: row.width + 4
    radius: 7

    Row {
        id: row
        x: 2
        y: 2

        Repeater {
            model: segments.values

            PressArea {
                id: segment

                required property int index
                required property var modelData

                Accessible.name: text
                chosen: modelData === segments.value
                height: segments.height - 4
                horizontalPadding: 10
                implicitWidth: implicitContentWidth + leftPadding + rightPadding
                role: Accessible.RadioButton
                text: segments.texts[index] ?? ""

                background: Rectangle {
                    color: segment.chosen ? Theme.primary : "transparent"
                    radius: 5

                    StateLayer {
                        control: segment
                    }
                }
                contentItem: AppText {
                    color: segment.chosen ? Theme.onPrimary : Theme.onSurface
                    font.pixelSize: 11
                    text: segment.text
                    verticalAlignment: Text.AlignVCenter
                }

                onClicked: segments.chosen(modelData)
            }
        }
    }
}
