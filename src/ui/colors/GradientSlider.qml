// A slider over a band of colours.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

T.Slider {
    id: slider

    required property string label
    property Gradient track

    Accessible.name: label
    focusPolicy: Qt.TabFocus
    implicitHeight: 22

    background: Rectangle {
        color: "white"
        height: 12
        radius: 6
        width: slider.availableWidth
        y: (slider.height - height) / 2

        Rectangle {
            anchors.fill: parent
            gradient: slider.track
            radius: 6
        }
    }
    handle: Rectangle {
        border.color: slider.visualFocus ? Theme.primary : Theme.outline
        border.width: slider.visualFocus ? 2 : 1
        color: "white"
        height: 18
        radius: 9
        width: 18
        x: slider.visualPosition * (slider.availableWidth - width)
        y: (slider.height - height) / 2
    }
}
