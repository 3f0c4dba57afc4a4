// A symbol on a coloured disc.
import QtQuick
import Reader.Ui

Rectangle {
    property string icon
    property color iconColor: Theme.onPrimary
    required property real size

    color: Qt.alpha(Theme.onSurface, 0.25)
    height: size
    radius: size / 2
    width: size
}
