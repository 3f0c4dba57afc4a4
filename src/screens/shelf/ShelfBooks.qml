// The books of the shelf as rows or as covers.
import QtQuick
import Reader.Ui

FocusScope {
    id: shelf

    readonly property bool editing: logic.editor.active
    required property var logic

    function press(book, index) {
        if (editing)
            logic.books.toggle(index);
        else
            logic.read(book);
    }

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        columnSpacing: shelf.logic.grid ? 16 : 8
        delegate: shelf.logic.grid ? cover : row
        focus: true
        itemHeight: shelf.logic.grid ? itemWidth / 0.66 + 41 : 92
        model: shelf.logic.books
        objectName: "books"
        padding: shelf.logic.grid || shelf.width >= 600 ? 16 : 8
        phoneColumns: shelf.logic.grid ? shelf.logic.gridCount : 1
        reuseItems: true
        rowSpacing: shelf.logic.grid ? 14 : 8
    }
    RefreshView {
        area: grid.view
        running: shelf.logic.updater.running

        onRefresh: shelf.logic.update()
    }
    Component {
        id: row
        BookWidget {
            id: tile

            required property int index
            required property bool selected

            isEdit: shelf.editing
            isSelected: selected

            Keys.onMenuPressed: shelf.logic.openPanel(book)
            onCoverTap: book => shelf.press(book, index)
            onLongPress: book => shelf.logic.openPanel(book)
            onTap: book => shelf.press(book, index)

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

            Keys.onMenuPressed: shelf.logic.openPanel(book)
            onLongPress: book => shelf.logic.openPanel(book)
            onTap: book => shelf.press(book, index)

            RightClick {
                onClicked: shelf.logic.openPanel(gridTile.book)
            }
        }
    }
}
