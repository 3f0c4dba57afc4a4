// The thumb of a slider that says where it is:
//   T.Slider { id: slider; handle: TextSliderThumbShape { control: slider; text: logic.timeAt(slider.position) } }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    id: thumb

    required property T.Slider control
    property string text

    color: Theme.onSecondaryContainer
    height: 18
    radius: 9
    width: Math.max(76, label.implicitWidth + 16)
    x: control.leftPadding + control.visualPosition * (control.availableWidth - width)
    y: (control.height - height) / 2

    AppText {
        id: label
        anchors.centerIn: parent
        color: Theme.onSecondary
        font.pixelSize: 11
        text: thumb.text
    }
    Rectangle {
        anchors.fill: parent
        anchors.margins: -3
        border.color: Theme.primary
        border.width: 2
        color: "transparent"
        radius: height / 2
        visible: thumb.control.visualFocus
    }
}
