// A scrolling grid with as many columns as the window has room for. It gives its delegates their size.
//   AdaptiveGrid { model: logic.rules; itemHeight: 64; delegate: ListCell { required property string name; title: name } }
// With `coverLabelHeight` the cells hold a book cover and that much below it.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

FocusScope {
    id: area

    property real columnSpacing: 16
    readonly property int columns: Math.max(1, Math.floor(fullWidth * phoneColumns / 360))
    property alias contentY: grid.contentY
    property alias count: grid.count
    property real coverLabelHeight: 0
    property Component delegate
    // What has the focus in the window.
    readonly property Item focusItem: Window.activeFocusItem
    // The row of the cell that had the focus when it last changed.
    property int focusedRow: -1
    // The width by which the columns are counted.
    property real fullWidth: Window.width
    // The cells come two rows at a time, in wide windows one: a screenful of rich ones takes longer than a frame.
    property bool gradual: false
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

    function focusCell(index) {
        const top = rowTop(index);
        // Not the grid's own height: it may still grow.
        show(Math.max(top + grid.cellHeight - height, Math.min(contentY, top)));
        grid.currentIndex = index;
        follower.leadTo(grid.currentItem);
    }

    // The cell that has the focus; -1 for none.
    function focusedIndex() {
        let cell = focusItem;
        while (cell && cell.parent !== grid.contentItem)
            cell = cell.parent;
        return cell ? grid.indexAt(cell.x + 1, cell.y + 1) : -1;
    }
    function moveFocus(step) {
        const from = focusedIndex();
        const first = grid.indexAt(1, Math.max(0, contentY) + 1);
        focusCell(from < 0 ? Math.max(0, first) : Math.max(0, Math.min(from + step, count - 1)));
    }

    // Of the cell's row.
    function rowTop(index) {
        return grid.originY + (grid.headerItem?.height ?? 0) + Math.floor(index / columns) * grid.cellHeight;
    }

    // The best hits of a search are there.
    function scrollToTop() {
        // The view would go on following the cell that had the focus.
        grid.currentIndex = -1;
        grid.contentY = grid.originY - grid.topMargin;
    }

    // The view makes the cells of the next page before it lets go of the old ones. From beyond the end, where there are none, it
    // takes those again.
    function show(place) {
        if (reuseItems && Math.abs(place - contentY) > height / 2)
            contentY = grid.originY + grid.contentHeight + 2 * height;
        contentY = place;
    }

    clip: interactive

    Keys.onPressed: event => {
        const page = columns * Math.max(1, Math.floor(height / grid.cellHeight));
        const steps = {
            [Qt.Key_Left]: -1,
            [Qt.Key_Right]: 1,
            [Qt.Key_Up]: -columns,
            [Qt.Key_Down]: columns,
            [Qt.Key_PageUp]: -page,
            [Qt.Key_PageDown]: page,
            [Qt.Key_Home]: -count,
            [Qt.Key_End]: count
        };
        if (!interactive || count === 0 || event.modifiers & ~Qt.KeypadModifier || !(event.key in steps))
            return;
        moveFocus(steps[event.key]);
        event.accepted = true;
    }
    // With other columns the cell that has the focus may lie far away: it comes back into view.
    onColumnsChanged: {
        const row = focusedRow;
        if (interactive && row >= 0)
            Qt.callLater(() => focusCell(Math.min(row, count - 1)));
    }
    // Other cells come as gradually.
    onDelegateChanged: {
        grid.grown = 0;
        grid.delegate = delegate;
    }
    onFocusItemChanged: focusedRow = focusedIndex()
    onItemHeightChanged: grid.fit(0)
    onItemWidthChanged: grid.fit(0)

    GridView {
        id: grid

        // How much of its height has its cells already.
        property real grown: 0

        function fit(first) {
            const cells = contentItem.children;
            for (let i = first; i < cells.length; ++i) {
                const cell = cells[i];
                if (cell === headerItem || cell === footerItem)
                    continue;
                cell.width = area.itemWidth;
                cell.height = area.itemHeight;
            }
        }

        Accessible.role: Accessible.List
        bottomMargin: area.padding - area.rowSpacing
        boundsBehavior: Flickable.StopAtBounds
        // One that lies in a scrolling page holds only what can be seen.
        cacheBuffer: interactive ? 320 : 0
        cellHeight: area.itemHeight + area.rowSpacing
        cellWidth: Math.max(1, Math.floor((area.width - 2 * area.padding + area.columnSpacing) / area.columns))
        currentIndex: -1
        height: area.gradual ? Math.min(area.height, grown) : area.height
        keyNavigationEnabled: false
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

        // A cell that has scrolled away serves again for another row: the focus doesn't go along.
        onContentYChanged: {
            if (area.focusedRow < 0 || area.focusedIndex() === area.focusedRow)
                return;
            for (let item = area.focusItem; item && item !== contentItem; item = item.parent)
                item.focus = false;
        }
        onCountChanged: {
            if (count === 0)
                grown = 0;
        }
        // Each change of an array is another model.
        onModelChanged: grown = 0

        Timer {
            interval: 1
            repeat: true
            running: area.gradual && grid.count > 0 && grid.grown < area.height

            // Once full it stays so: whoever scrolls or goes on by keyboard finds the next cells there.
            onTriggered: {
                const grown = grid.grown + (area.columns > 3 ? 1 : 2) * grid.cellHeight;
                grid.grown = grown < area.height ? grown : Infinity;
            }
        }
        Connections {
            function onModelAboutToBeReset() {
                grid.currentIndex = -1;
                grid.grown = 0;
            }
            // Many rows may come where few were.
            function onRowsAboutToBeInserted() {
                grid.grown = Math.min(grid.grown, grid.topMargin + grid.contentHeight);
            }

            // With its last cell the view would lose its place, and make all from the first one on.
            function onRowsAboutToBeRemoved(parent, first, last) {
                const end = area.rowTop(first - 1) + grid.cellHeight;
                if (last === grid.count - 1 && end < grid.contentY)
                    area.show(Math.max(grid.originY - grid.topMargin, end - area.height));
            }

            enabled: area.gradual
            ignoreUnknownSignals: true
            target: area.gradual && area.model?.objectName !== undefined ? area.model : null
        }
        FollowFocus {
            id: follower
            area: grid
            enabled: grid.interactive && grid.height === area.height
        }
        Connections {
            // A new cell is the last child.
            function onChildrenChanged() {
                grid.fit(Math.max(0, grid.contentItem.children.length - 1));
            }

            target: grid.contentItem
        }
    }
}
