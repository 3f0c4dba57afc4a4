// A scrolling grid with as many columns as the window has room for. It gives its delegates their size.
//   AdaptiveGrid { model: logic.rules; itemHeight: 64; delegate: ListCell { required property string name; title: name } }
// With `coverLabelHeight` the cells hold a book cover and that much below it.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

Item {
    id: area

    property real columnSpacing: 16
    readonly property int columns: Math.max(1, Math.floor(fullWidth * phoneColumns / 360))
    property alias contentY: grid.contentY
    property alias count: grid.count
    property real coverLabelHeight: 0
    property alias delegate: grid.delegate
    // What has room for the columns.
    property real fullWidth: Window.width
    property alias interactive: grid.interactive
    property real itemHeight: coverLabelHeight > 0 ? itemWidth / 0.66 + coverLabelHeight + 1 : 60
    readonly property real itemWidth: Math.max(0, grid.cellWidth - columnSpacing)
    property alias model: grid.model
    // Around the cells; it scrolls with them.
    property real padding: 0
    // How many cells stand side by side on 360 pixels.
    property int phoneColumns: 1
    // Delegates that have scrolled away serve again: for long lists. They keep what isn't bound to the model.
    property alias reuseItems: grid.reuseItems
    property real rowSpacing: 8
    // For what only few lists need.
    property alias view: grid

    GridView {
        id: grid
        function fit() {
            for (const cell of Array.from(contentItem.children)) {
                if (cell === headerItem || cell === footerItem)
                    continue;
                cell.width = area.itemWidth;
                cell.height = area.itemHeight;
            }
        }

        bottomMargin: area.padding - area.rowSpacing
        boundsBehavior: Flickable.StopAtBounds
        // One that lies in a scrolling page holds only what can be seen.
        cacheBuffer: interactive ? 320 : 0
        cellHeight: area.itemHeight + area.rowSpacing
        cellWidth: Math.max(1, Math.floor((area.width - 2 * area.padding + area.columnSpacing) / area.columns))
        height: area.height
        topMargin: area.padding
        // The last column has a space beside it too.
        width: area.width - area.padding + area.columnSpacing
        x: area.padding

        // Beside the cells, not behind the space of the last column.
        T.ScrollBar.vertical: ScrollLine {
            anchors.bottom: parent.bottom
            anchors.right: parent.right
            anchors.top: parent.top
            parent: area
        }

        onCellHeightChanged: fit()
        onCellWidthChanged: fit()

        FollowFocus {
            area: grid
            enabled: grid.interactive
        }
        Connections {
            function onChildrenChanged() {
                grid.fit();
            }

            target: grid.contentItem
        }
    }
}
