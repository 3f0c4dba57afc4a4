// Bars with a scale at the right: BarChart { bars: logic.chart }, which is a BarChartData.
import QtQuick
import Reader.Ui

Item {
    id: chart

    property var bars
    readonly property int count: bars?.heights.length ?? 0
    // The one that is touched.
    property int touched: -1

    function placeOf(height) {
        return plot.height * (1 - height / bars.top);
    }

    Item {
        id: plot
        height: chart.height - 30
        width: chart.width - 40

        Repeater {
            model: chart.bars?.lines ?? []

            Item {
                id: line

                required property int modelData

                width: plot.width
                y: chart.placeOf(modelData)

                Rectangle {
                    color: Qt.alpha(Theme.secondary, 0.1)
                    height: 1
                    width: parent.width
                }
                AppText {
                    anchors.left: parent.right
                    anchors.leftMargin: 8
                    anchors.verticalCenter: parent.top
                    color: Theme.onSurfaceVariant
                    font.pixelSize: 11
                    text: line.modelData > 0 ? line.modelData + chart.bars.unit : 0
                }
            }
        }
        Repeater {
            model: chart.count

            Item {
                id: slot

                required property int index
                readonly property string label: chart.bars.labels[index] ?? ""
                readonly property real value: chart.bars.heights[index] ?? 0

                Accessible.name: label + " " + value.toFixed(1) + chart.bars.unit
                Accessible.role: Accessible.StaticText
                height: plot.height
                width: plot.width / chart.count
                x: index * width

                Rectangle {
                    id: bar
                    anchors.bottom: parent.bottom
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: slot.height - chart.placeOf(slot.value)
                    radius: Math.min(6, width / 2)
                    width: Math.max(1, Math.min(20, Math.floor(300 / chart.count - 2)))

                    gradient: Gradient {
                        GradientStop {
                            color: "#2196f3"
                            position: 0
                        }
                        GradientStop {
                            color: "#03a9f4"
                            position: 1
                        }
                    }
                    Behavior on height  {
                        NumberAnimation {
                            duration: 150
                        }
                    }
                }
                AppText {
                    anchors.bottom: bar.top
                    anchors.horizontalCenter: parent.horizontalCenter
                    color: Qt.alpha(Theme.secondary, 0.5)
                    font.bold: true
                    font.pixelSize: 12
                    text: slot.value.toFixed(1)
                    visible: chart.touched === slot.index
                }
                AppText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    anchors.top: parent.bottom
                    anchors.topMargin: 8
                    color: Theme.onSurfaceVariant
                    font.pixelSize: 11
                    text: slot.label
                }
            }
        }
        MouseArea {
            anchors.fill: parent
            hoverEnabled: true

            onExited: chart.touched = -1
            onPositionChanged: mouse => chart.touched = Math.floor(mouse.x / width * chart.count)
            onPressed: mouse => chart.touched = Math.floor(mouse.x / width * chart.count)
        }
    }
}
