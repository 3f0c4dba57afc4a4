// Fades its content in and out a few times, to draw attention.
import QtQuick

Item {
    id: blinking

    property real minOpacity: 0
}
