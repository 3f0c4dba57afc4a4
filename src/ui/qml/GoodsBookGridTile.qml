// An advertised item among the books of a grid. Without `onTap` a tap opens its link.
import QtQuick
import Reader.Ui

Item {
    id: tile

    required property var book
    property real coverHeight: width / 0.66
    property bool isEdit: false

    signal tap
}
