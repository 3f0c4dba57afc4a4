// A slider. While it is dragged, a bubble over the thumb shows `valueText`.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.Slider {
    id: control

    property color trackColor: Theme.surfaceContainerHighest
    property string valueText: Math.round(value * 100) / 100

    focusPolicy: Qt.TabFocus
    implicitHeight: 32
    implicitWidth: 200
    leftPadding: 2
    opacity: enabled ? 1 : 0.38
    rightPadding: 2

    background: Rectangle {
        color: control.trackColor
        height: Theme.trackHeight
        radius: height / 2
        width: control.availableWidth
        x: control.leftPadding
        y: (control.height - height) / 2

        Rectangle {
            color: Theme.primary
            height: parent.height
            opacity: 0.5
            radius: height / 2
            width: control.handle.x - control.leftPadding + control.handle.width
            x: control.mirrored ? parent.width - width : 0
        }
    }
    handle: Rectangle {
        border.color: Theme.inversePrimary
        border.width: control.visualFocus ? 3 : 0
        color: Theme.primary
        height: width
        radius: Theme.thumbRadius
        width: 2 * Theme.thumbRadius
        x: control.leftPadding + control.visualPosition * (control.availableWidth - width)
        y: (control.height - height) / 2

        SliderBubble {
            control: control
            text: control.valueText
        }
    }
}
