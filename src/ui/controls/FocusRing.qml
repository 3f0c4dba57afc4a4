// Around a picture that has the focus: a veil over it couldn't be seen.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Rectangle {
    required property T.AbstractButton control

    anchors.fill: parent
    anchors.margins: -4
    border.color: Theme.primary
    border.width: 2
    color: "transparent"
    radius: 8
    visible: control.visualFocus
}
