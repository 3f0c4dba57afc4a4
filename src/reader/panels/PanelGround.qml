// The ground of a bar over the pages. Its shadow falls up or down on them; they get none of its taps.
import QtQuick
import Reader.Ui

MouseArea {
    id: ground

    property real opaqueness: 1
    property bool shadowAbove: false

    hoverEnabled: true

    onWheel: wheel => wheel.accepted = true

    Rectangle {
        height: 10
        rotation: ground.shadowAbove ? 180 : 0
        width: parent.width
        y: ground.shadowAbove ? -height : parent.height

        gradient: Gradient {
            GradientStop {
                color: "#33000000"
                position: 0
            }
            GradientStop {
                color: "#14000000"
                position: 0.4
            }
            GradientStop {
                color: "transparent"
                position: 1
            }
        }
    }
    Rectangle {
        anchors.fill: parent
        color: Qt.alpha(Theme.secondaryContainer, ground.opaqueness)
    }
}
