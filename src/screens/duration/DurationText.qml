// Large numbers with small units: DurationText { parts: logic.total; numberSize: 32 }
import QtQuick
import Reader.Ui

Row {
    id: row

    property real numberSize: 20
    // {number, unit} each.
    property var parts: []
    property real unitSize: 16

    Accessible.name: parts.map(part => part.number + part.unit).join(" ")
    Accessible.role: Accessible.StaticText
    spacing: 4

    Repeater {
        model: row.parts

        Row {
            id: part

            required property var modelData

            spacing: 4

            AppText {
                id: number
                Accessible.ignored: true
                font.pixelSize: row.numberSize
                text: part.modelData.number
            }
            AppText {
                Accessible.ignored: true
                anchors.baseline: number.baseline
                font.pixelSize: row.unitSize
                text: part.modelData.unit
            }
        }
    }
}
