// What a row of a DurationBarChart says.
import QtQuick
import Reader.Ui

Item {
    id: texts

    property color color
    required property var row

    height: row.height
    width: row.width

    AppText {
        anchors.verticalCenter: parent.verticalCenter
        color: texts.color
        font.pixelSize: 12
        text: texts.row.isMonth ? texts.row.title + " ▪ " + texts.row.duration : texts.row.title
        x: 8
    }
    AppText {
        anchors.right: parent.right
        anchors.rightMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        color: texts.color
        font.pixelSize: 12
        text: texts.row.duration
        visible: !texts.row.isMonth
    }
    Icon {
        anchors.right: parent.right
        anchors.rightMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        color: texts.color
        name: texts.row.isOpen ? "expand_less" : "expand_more"
        size: 12
        visible: texts.row.isMonth
    }
}
