// A symbol on a coloured disc.
import QtQuick
import Reader.Ui

Rectangle {
    id: disc

    property string icon
    // On the faint ground of the dark scheme, a dark symbol couldn't be seen.
    property color iconColor: Theme.dark && color.a < 0.5 ? Theme.onSurface : Theme.onPrimary
    required property real size

    color: Qt.alpha(Theme.onSurface, 0.25)
    height: size
    radius: size / 2
    width: size

    Icon {
        anchors.centerIn: parent
        color: disc.iconColor
        filled: true
        name: disc.icon
        size: disc.size / 2
    }
}
