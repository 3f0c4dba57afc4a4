// A calendar for each month: MonthHeatmapList { levels: logic.levels; model: logic.months }
import QtQuick
import Reader.Ui

HeatmapList {
    id: list
    spacing: 16

    delegate: Item {
        id: item

        required property int month
        required property string summary
        required property string title
        required property int year

        height: map.height
        width: list.width

        Column {
            id: map
            anchors.horizontalCenter: parent.horizontalCenter

            HeatTitle {
                summary: item.summary
                title: item.title
            }
            HeatGrid {
                Accessible.ignored: true
                dayNumbers: true
                levels: list.levels
                month: item.month
                room: list.room
                year: item.year
            }
        }
    }
}
