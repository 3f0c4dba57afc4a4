// Lays out PanelButtons in rows that fill the width, with gaps of 4 at least.
import QtQuick

Item {
    id: flow

    readonly property real buttonWidth: 64
    default property alias buttons: grid.data
    readonly property int count: Math.max(1, Math.floor((width + 4) / (buttonWidth + 4)))

    implicitHeight: grid.height

    Grid {
        id: grid
        // A single row that isn't full stands in the middle.
        anchors.horizontalCenter: parent.horizontalCenter
        columnSpacing: flow.count > 1 ? (flow.width - flow.buttonWidth * flow.count) / (flow.count - 1) : 0
        columns: flow.count
        rowSpacing: 4
    }
}
