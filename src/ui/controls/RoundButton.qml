// A small round button on a tinted ground.
import QtQuick
import Reader.Ui

IconButton {
    fill: Qt.alpha(Theme.secondary, 0.2)
    iconSize: Theme.menuIconSize
    radius: width / 2
}
