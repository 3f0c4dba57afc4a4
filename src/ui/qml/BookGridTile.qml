// A book in a grid: its cover, as wide as the tile, with the name below. Gestures as with BookWidget.
import QtQuick
import Reader.Ui

Item {
    id: tile

    required property var book
    property real coverHeight: width / 0.66
    property bool isEdit: false
    property bool isSelected: false
    property bool online: false

    signal longPress(var book)
    signal tap(var book)
}
