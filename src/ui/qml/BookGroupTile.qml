// A group of the shelf: its picture or its first books, with name and count below.
import QtQuick
import Reader.Ui

Item {
    id: tile

    property real coverHeight: width / 0.66
    required property var group
    // The one that the shelf shows.
    property bool isShelfGroup: false

    signal rename(var group, string name)
    signal tap(var group)
}
