// One of the steps on the page of the local server.
import QtQuick
import Reader.Ui

Rectangle {
    default property alias content: column.data

    anchors.horizontalCenter: parent?.horizontalCenter
    color: Theme.surfaceContainer
    implicitHeight: column.height + 32
    radius: Theme.dialogRadius
    width: Math.min(parent?.width ?? 0, 480)

    Column {
        id: column
        spacing: 12
        width: parent.width - 32
        x: 16
        y: 16
    }
}
