// One corner of a status bar.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: corner

    required property Item bar
    readonly property color color: bar.logic.frame.statusColor
    property real maximumWidth: 0
    // Without what rounding takes off: 0.29 times 100 is a little less than 29.
    readonly property int percent: Math.floor(system.batteryLevel * 100 + 1e-6)
    // A number of ReadStatus: nothing, the chapter, the book, the progress, or clock and battery.
    property int status: 0
    readonly property Read3rdSystem system: bar.logic.system

    height: Math.max(label.implicitHeight, clock.implicitHeight)
    width: status === 4 ? clock.width : label.width

    AppText {
        id: label
        anchors.verticalCenter: parent.verticalCenter
        color: corner.color
        elide: Text.ElideRight
        font.pixelSize: 11
        text: ["", corner.bar.chapter, corner.bar.logic.bookName, corner.bar.progress, ""][corner.status]
        width: Math.min(implicitWidth, corner.maximumWidth)
    }
    Row {
        id: clock
        anchors.verticalCenter: parent.verticalCenter
        visible: corner.status === 4

        AppText {
            anchors.verticalCenter: parent.verticalCenter
            color: corner.color
            font.pixelSize: 11
            rightPadding: corner.system.hasBattery ? 4 : 0
            text: corner.system.timeText
        }
        Item {
            Accessible.name: corner.percent + " %"
            Accessible.role: Accessible.Indicator
            anchors.verticalCenter: parent.verticalCenter
            height: 10
            visible: corner.system.hasBattery
            width: 23.3

            Rectangle {
                id: shell
                border.color: corner.color
                border.width: 1
                color: "transparent"
                height: parent.height
                radius: 2
                width: parent.width - 3

                Rectangle {
                    color: corner.color
                    height: parent.height - 4
                    radius: 1
                    width: (parent.width - 4) * corner.system.batteryLevel
                    x: 2
                    y: 2
                }
            }
            Rectangle {
                anchors.left: shell.right
                anchors.leftMargin: 1
                anchors.verticalCenter: parent.verticalCenter
                color: corner.color
                height: 4
                radius: 1
                width: 1.5
            }
        }
        AppText {
            anchors.verticalCenter: parent.verticalCenter
            color: corner.color
            font.pixelSize: 11
            leftPadding: 2
            text: corner.percent
            visible: corner.system.hasBattery && corner.bar.logic.frame.showsBatteryValue
            width: 20
        }
    }
}
