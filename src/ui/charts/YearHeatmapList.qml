// Twelve small months for each year: YearHeatmapList { levels: logic.levels; model: logic.years; monthNames: […] }
import QtQuick
import Reader.Ui

HeatmapList {
    id: list

    property var monthNames: []

    signal monthTap(int year, int month)

    mapWidth: 640
    spacing: 20

    delegate: Item {
        id: item

        required property string summary
        required property string title
        required property int year

        height: map.height
        width: list.width

        Column {
            id: map
            anchors.horizontalCenter: parent.horizontalCenter
            width: list.room

            HeatTitle {
                summary: item.summary
                title: item.title
            }
            Grid {
                columnSpacing: 12
                columns: 3
                rowSpacing: 12

                Repeater {
                    model: 12

                    PressArea {
                        id: month

                        required property int index

                        Accessible.name: item.year + " " + name.text
                        implicitHeight: implicitContentHeight
                        width: (list.room - 24) / 3

                        background: Item {
                            StateLayer {
                                anchors.fill: parent
                                control: month
                                radius: Theme.radius
                            }
                        }
                        contentItem: Item {
                            implicitHeight: column.height

                            Column {
                                id: column
                                anchors.horizontalCenter: parent.horizontalCenter

                                AppText {
                                    id: name
                                    font.pixelSize: 12
                                    font.weight: Font.Medium
                                    leftPadding: 4
                                    text: list.monthNames[month.index] ?? ""
                                }
                                HeatGrid {
                                    levels: list.levels
                                    month: month.index + 1
                                    room: month.width
                                    year: item.year
                                }
                            }
                        }

                        onClicked: list.monthTap(item.year, index + 1)
                    }
                }
            }
        }
    }
}
