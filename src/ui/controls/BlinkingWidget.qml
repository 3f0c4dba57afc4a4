// Fades its content in and out a few times, to draw attention.
import QtQuick

Item {
    id: blinking

    property real minOpacity: 0

    implicitHeight: childrenRect.height
    implicitWidth: childrenRect.width

    SequentialAnimation {
        running: true

        Fade {
            from: blinking.minOpacity
            to: 1
        }
        SequentialAnimation {
            loops: 2

            Fade {
                from: 1
                to: blinking.minOpacity
            }
            Fade {
                from: blinking.minOpacity
                to: 1
            }
        }
    }

    component Fade: NumberAnimation {
        duration: 500
        property: "opacity"
        target: blinking
    }
}
