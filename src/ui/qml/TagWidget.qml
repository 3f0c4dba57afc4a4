// A small label on a coloured ground: TagWidget { text: source.group }
import QtQuick
import Reader.Ui

Item {
    property color color: Qt.alpha(Theme.secondaryContainer, 0.5)
    property real fontSize: 0
    // A symbol before the text.
    property string icon
    property real maxWidth: 100
    property real radius: 5
    property string text
    property color textColor: Theme.secondary

    signal tap
}
