// A row that scrolls sideways, also to a given child: AutoScrollRow { id: row; Repeater { … } }  row.scrollTo(3)
import QtQuick
import Reader.Ui

Flickable {
    id: area

    default property alias content: row.data
    // The numbers by which the children are reached; those that are missing count from 0.
    property var indexes: []
    // While it scrolls to a child by itself.
    readonly property bool scrolling: false
    property alias spacing: row.spacing

    // Until the child stands in the middle, or at the start.
    function scrollTo(index, toStart = false) {
    }

    Row {
        id: row
    }
}
