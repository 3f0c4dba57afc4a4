// The ground of what stands at the window's foot: only its upper corners are round. Nothing below it can be reached.
import QtQuick
import Reader.Ui

MouseArea {
    property alias color: ground.color

    clip: true
    hoverEnabled: true

    onWheel: wheel => wheel.accepted = true

    Rectangle {
        id: ground
        color: Theme.surfaceContainerLow
        height: parent.height + radius
        radius: Theme.dialogRadius
        width: parent.width
    }
}
