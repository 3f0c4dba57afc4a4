// A section as CollectionView shows it: the title line and the cells. Of a long model only what can be seen is made.
import QtQuick
import Reader.Ui

Column {
    id: block

    property real itemHeight: 50
    property int phoneColumns: 1
    required property CollectionSection section
    property bool titled: true
    // What scrolls; gone before the cells are when the page closes.
    required property Flickable viewport

    Item {
        height: 40
        visible: block.titled
        width: parent.width

        AppText {
            Accessible.role: Accessible.Heading
            anchors.left: parent.left
            anchors.leftMargin: 4
            anchors.right: actionRow.left
            anchors.rightMargin: actionRow.width > 0 ? 8 : 0
            color: Theme.secondary
            elide: Text.ElideRight
            font.pixelSize: 12
            height: 16
            text: block.section.title
            verticalAlignment: Text.AlignVCenter
            y: 16
        }
        Row {
            id: actionRow
            anchors.right: parent.right
            data: block.section.actions
            y: 24 - height / 2
        }
    }
    Loader {
        sourceComponent: block.section.delegate ? modelCells : ownCells
        width: parent.width
    }
    Component {
        id: ownCells
        Grid {
            id: grid

            readonly property real itemWidth: Math.max(0, (width - (columns - 1) * columnSpacing) / columns)

            // A row is as high as its highest cell. When the page closes, cells may change after the grid has gone.
            function fit() {
                const cells = Array.from(block?.section?.cells ?? []).filter(cell => cell.visible);
                for (let i = 0; i < cells.length; i += columns) {
                    const row = cells.slice(i, i + columns);
                    const height = Math.max(block.itemHeight, ...row.map(cell => cell.implicitHeight + 6));
                    for (const cell of row) {
                        cell.width = itemWidth;
                        cell.height = height;
                    }
                }
            }

            bottomPadding: visibleChildren.length === 0 ? 16 : 0
            columnSpacing: 16
            columns: Math.max(1, Math.floor(Window.width * block.phoneColumns / 360))
            data: block.section?.cells ?? []
            rowSpacing: 8

            Component.onCompleted: {
                for (const cell of Array.from(data)) {
                    // There is room for the whole explanation.
                    if (cell.subtitleLines !== undefined)
                        cell.subtitleLines = 6;
                    cell.implicitHeightChanged.connect(fit);
                    cell.visibleChanged.connect(fit);
                }
                fit();
            }
            onItemWidthChanged: fit()
        }
    }
    Component {
        id: modelCells
        Item {
            id: cells

            // Where the list's top lies in it.
            readonly property real offset: (block.viewport?.contentY ?? 0) - block.y - (block.titled ? 40 : 0)
            readonly property int rows: Math.ceil(grid.count / grid.columns)

            implicitHeight: rows > 0 ? rows * (block.itemHeight + grid.rowSpacing) - grid.rowSpacing : 16

            // A row more at each end, so that the focus finds it.
            AdaptiveGrid {
                id: grid

                readonly property real rowHeight: block.itemHeight + rowSpacing

                contentY: y
                delegate: block.section?.delegate ?? null
                gradual: block.section?.gradual ?? false
                height: Math.max(1, Math.min(cells.height, cells.offset + (block.viewport?.height ?? 0) + rowHeight) - y)
                interactive: false
                itemHeight: block.itemHeight
                model: block.section?.model ?? null
                phoneColumns: block.phoneColumns
                width: parent.width
                y: Math.max(0, Math.min(cells.offset - rowHeight, cells.height))
            }
        }
    }
}
