// A small label on a coloured ground: TagWidget { text: source.group }
import QtQuick
import Reader.Ui

Rectangle {
    id: tag

    property alias fontSize: label.font.pixelSize
    // A symbol before the text.
    property string icon
    property real maxWidth: Math.min(0.2 * (Window.width ?? 0), 100)
    property real padding: 5
    property alias text: label.text
    property alias textColor: label.color

    color: Qt.alpha(Theme.secondaryContainer, 0.5)
    implicitHeight: label.height + 4
    implicitWidth: label.x + label.width + padding
    radius: 5

    Loader {
        active: tag.icon !== ""
        anchors.verticalCenter: parent.verticalCenter
        x: tag.padding

        sourceComponent: Icon {
            color: tag.textColor
            name: tag.icon
            size: 12
        }
    }
    AppText {
        id: label
        color: Theme.secondary
        elide: Text.ElideRight
        font.pixelSize: 11
        maximumLineCount: 1
        width: Math.min(implicitWidth, tag.maxWidth)
        x: tag.icon === "" ? tag.padding : tag.padding + 14
        y: (tag.height - height) / 2
    }
}
