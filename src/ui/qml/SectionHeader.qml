// The title over a group of rows, with what one can do with the whole group at its end.
import QtQuick
import Reader.Ui

Item {
    id: header

    property alias actions: actionRow.data
    property real bottomPadding: 4
    property real leftPadding: 16
    property real rightPadding: 16
    property string title
    property real topPadding: 12

    Row {
        id: actionRow
    }
}
