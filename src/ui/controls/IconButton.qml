// A symbol to press: IconButton { symbol: "close"; label: Trans.tr("common_close"); onClicked: … }
// The label is what screen readers say and what a hovering mouse shows.
import QtQuick
import Reader.Ui

PressArea {
    id: button

    property color color: Theme.onSurfaceVariant
    property color fill: "transparent"
    property bool filled: false
    property real iconSize: Theme.iconSize
    required property string label
    property real radius: Theme.radius
    required property string symbol

    Accessible.name: label
    implicitHeight: Math.max(1, iconSize + topPadding + bottomPadding)
    implicitWidth: Math.max(1, iconSize + leftPadding + rightPadding)
    opacity: enabled ? 1 : 0.38
    padding: 10

    background: Rectangle {
        color: button.fill
        radius: button.radius

        StateLayer {
            color: button.color
            control: button
        }
    }
    contentItem: Icon {
        color: button.color
        filled: button.filled
        name: button.symbol
        size: button.iconSize
    }

    // What an input method still holds belongs to the text, too. While the button is held, it would filter the list around it,
    // and another row would lie below the pointer.
    onClicked: Qt.inputMethod.commit()

    Hint {
        control: button
        text: button.label
    }
}
