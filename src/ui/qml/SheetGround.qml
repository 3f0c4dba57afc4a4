// The ground of what stands at the window's foot: only its upper corners are round.
import QtQuick
import Reader.Ui

Item {
    property color color: Theme.surfaceContainerLow

    clip: true

    Rectangle {
        color: parent.color
        height: parent.height + radius
        radius: Theme.dialogRadius
        width: parent.width
    }
    // Nothing below it may be reached.
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true

        onWheel: wheel => wheel.accepted = true
    }
}
