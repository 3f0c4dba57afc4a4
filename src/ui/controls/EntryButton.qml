// A tile that leads to a page of its own: symbol, text, and perhaps a value at the end. Two stand side by side, 8 apart, in
// a row as wide as `room`; one with `ratio: 2` takes nearly all of it.
import QtQuick
import Reader.Ui

AppButton {
    id: button

    property real ratio: 1
    property real room: parent?.width ?? 0
    property string value
    // Below it, smaller.
    property string valueNote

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
            anchors.left: icon.right
            anchors.leftMargin: icon.visible ? 8 : 0
            anchors.right: values.left
            anchors.rightMargin: button.value === "" ? 0 : 8
            anchors.verticalCenter: parent.verticalCenter
            color: button.foreground
            elide: Text.ElideRight
            font: button.font
            text: button.text
        }
        Column {
            id: values
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter

            AppText {
                anchors.right: parent.right
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font: button.font
                text: button.value
                width: Math.min(implicitWidth, button.availableWidth / 2)
            }
            AppText {
                anchors.right: parent.right
                color: Theme.onSurfaceVariant
                font.pixelSize: 11
                text: button.valueNote
                visible: text !== "" && button.value !== ""
            }
        }
    }
}
