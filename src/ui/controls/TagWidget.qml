// A small label on a coloured ground: TagWidget { text: source.group }
import QtQuick
import Reader.Ui

Rectangle {
    id: tag

    property real fontSize: 0
    // A symbol before the text.
    property string icon
    property real maxWidth: Math.min(0.2 * (Window.width ?? 0), 100)
    property real padding: 5
    property alias text: label.text
    property color textColor: Theme.secondary

    // Without a listener, presses reach what lies below.
    signal tap

    color: Qt.alpha(Theme.secondaryContainer, 0.5)
    implicitHeight: row.height + 4
    implicitWidth: row.width + 2 * padding
    radius: 5

    Row {
        id: row
        anchors.centerIn: parent
        spacing: 2

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            color: tag.textColor
            name: tag.icon
            size: tag.fontSize || 12
            visible: name !== ""
        }
        AppText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            color: tag.textColor
            elide: Text.ElideRight
            font.pixelSize: tag.fontSize || 10
            maximumLineCount: 1
            width: Math.min(implicitWidth, tag.maxWidth)
        }
    }
    MouseArea {
        id: area
        anchors.fill: parent
        visible: false

        Component.onCompleted: visible = Signals.hasListener(tag, "tap")
        onClicked: tag.tap()
    }
}
