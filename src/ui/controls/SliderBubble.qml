// Over the thumb of a slider while it is dragged: the value. It lies in the thumb.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    id: bubble

    required property T.Slider control
    property string text

    anchors.bottom: parent.top
    anchors.bottomMargin: 6
    anchors.horizontalCenter: parent.horizontalCenter
    color: Theme.inverseSurface
    height: 24
    radius: 12
    visible: control.pressed && text !== ""
    width: Math.max(28, label.implicitWidth + 12)

    AppText {
        id: label
        anchors.centerIn: parent
        color: Theme.inverseOnSurface
        font.pixelSize: 12
        text: bubble.text
    }
}
