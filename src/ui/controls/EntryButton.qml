// A tile that leads to a page of its own: symbol, text, and perhaps a value at the end. Two stand side by side, 8 apart, in
// a row as wide as `room`; one with `ratio: 2` takes nearly all of it.
import QtQuick
import Reader.Ui

AppButton {
    id: button

    property real ratio: 1
    property real room: parent?.width ?? 0
    property string value

    Accessible.description: value
    fill: Theme.surfaceContainerHigh
    font.pixelSize: 12
    foreground: Theme.onSurface
    height: 48
    width: (room - 8) / 2 * ratio

    contentItem: Item {
        Icon {
            id: icon
            anchors.verticalCenter: parent.verticalCenter
            color: button.foreground
            name: button.symbol
            size: Theme.menuIconSize
            visible: name !== ""
            width: visible ? size : 0
        }
        AppText {
            id: label
            anchors.left: icon.right
            anchors.leftMargin: icon.visible ? 8 : 0
            anchors.right: valueText.left
            anchors.rightMargin: valueText.text === "" ? 0 : 8
            anchors.verticalCenter: parent.verticalCenter
            color: button.foreground
            elide: Text.ElideRight
            font: button.font
            text: button.text
        }
        AppText {
            id: valueText
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            elide: Text.ElideRight
            font: button.font
            text: button.value
            width: Math.min(implicitWidth, parent.width / 2)
        }
    }
}
