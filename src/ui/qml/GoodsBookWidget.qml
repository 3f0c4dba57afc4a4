// An advertised item among the books of a list. A tap opens its link.
import QtQuick
import Reader.Ui

Item {
    id: tile

    // The book that stands for the item.
    required property var book
    property bool isEdit: false
    property alias trailing: trailingRow.data

    implicitHeight: 92

    Row {
        id: trailingRow
    }
}
