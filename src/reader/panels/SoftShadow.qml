// The shadow of its parent, which light from above casts: Rectangle { radius: 5; SoftShadow { radius: 5 } }
// The parent must be see-through, or draw its face in a child that comes later.
import QtQuick

Item {
    id: shadow

    // How far it reaches.
    property int depth: 3
    property real radius: 0

    anchors.fill: parent

    Repeater {
        model: shadow.depth

        Rectangle {
            required property int index

            color: Qt.alpha("black", 0.2 / shadow.depth)
            height: parent.height + 2 * index
            radius: shadow.radius + index
            width: parent.width + 2 * index
            x: -index
            y: shadow.depth - index
        }
    }
}
