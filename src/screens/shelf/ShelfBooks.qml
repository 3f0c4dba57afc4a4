// The books of the shelf as rows or as covers.
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: shelf

    readonly property bool editing: logic.editor.active
    required property ShelfLogic logic

    function press(book, index) {
        if (editing)
            logic.books.toggle(index);
        else
            logic.read(book);
    }

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        columnSpacing: Prefs.shelfGrid ? 16 : 8
        delegate: Prefs.shelfGrid ? cover : row
        focus: true
        gradual: true
        itemHeight: Prefs.shelfGrid ? itemWidth / 0.66 + 46 : 92
        model: shelf.logic.books
        objectName: "books"
        padding: Prefs.shelfGrid || shelf.width >= 600 ? 16 : 8
        phoneColumns: Prefs.shelfGrid ? Math.min(12, Prefs.shelfGridCount) : 1
        reuseItems: true
        rowSpacing: Prefs.shelfGrid ? 14 : 8
    }
    Connections {
        function onBegunAnew() {
            grid.scrollToTop();
        }

        target: shelf.logic
    }
    RefreshView {
        area: grid.view
        running: shelf.logic.updater.running && !shelf.logic.updater.job.shown

        onRefresh: shelf.logic.update()
    }
    Component {
        id: row
        BookWidget {
            id: tile

            required property int index
            required property bool selected

            coverTap: book => shelf.press(book, index)
            isEdit: shelf.editing
            isSelected: selected
            longPress: book => shelf.logic.openPanel(book)
            tap: book => shelf.press(book, index)

            Keys.onMenuPressed: shelf.logic.openPanel(book)

            RightClick {
                onClicked: shelf.logic.openPanel(tile.book)
            }
        }
    }
    Component {
        id: cover
        BookGridTile {
            id: gridTile

            required property int index
            required property bool selected

            isEdit: shelf.editing
            isSelected: selected
            longPress: book => shelf.logic.openPanel(book)
            tap: book => shelf.press(book, index)

            Keys.onMenuPressed: shelf.logic.openPanel(book)

            RightClick {
                onClicked: shelf.logic.openPanel(gridTile.book)
            }
        }
    }
}
