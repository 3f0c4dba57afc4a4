// Pictures of books lie on paper, also where they leave it blank, and have a hairline edge, since many are white:
//   PaperFrame { radius: 5; waits: picture.loading; NetImage { id: picture; anchors.fill: parent; radius: 5; … } }
import QtQuick
import Reader.Ui

Item {
    id: frame

    property real radius: 0
    // Nothing lies on the paper yet.
    property bool waits: false

    // It doesn't show around the corners.
    Rectangle {
        anchors.fill: parent
        anchors.margins: frame.waits ? 0 : 1
        color: frame.waits ? Theme.surfaceContainerHighest : "#fbfaf7"
        radius: frame.radius
        z: -1
    }
    Rectangle {
        anchors.fill: parent
        border.color: Qt.alpha(Theme.onSurface, 0.15)
        color: "transparent"
        radius: frame.radius
        z: 1
    }
}
