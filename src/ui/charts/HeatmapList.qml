// Heat maps below each other. The model tells `year`, `month`, `title` and `summary`.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

ListView {
    // HeatLevels of all days.
    property var levels
    // Wide windows would draw a day as large as a book.
    property real mapWidth: 480
    readonly property real room: Math.min(width - 32, mapWidth)

    function show(row) {
        forceLayout();
        positionViewAtIndex(row, ListView.Beginning);
    }

    Accessible.role: Accessible.List
    bottomMargin: 16
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    reuseItems: true
    topMargin: 16

    T.ScrollBar.vertical: ScrollLine {
    }
}
