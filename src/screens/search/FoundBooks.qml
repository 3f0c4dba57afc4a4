// What a search has found, as rows or by its covers:
//   FoundBooks { model: run.hits; onTap: row => logic.press(row) }
// `actions` (HitActions) puts a menu on each book; `mark` is a view at the end of a row that gets its `hit`.
import QtQuick
import Reader.Ui

FocusScope {
    id: found

    property var actions: null
    property bool grid: false
    property Component mark
    property alias model: area.model
    // Covers show the names of their books, not where these come from.
    property bool named: false
    property bool showSourceStatus: false
    property alias view: area.view

    signal tap(int row)

    function openMenu(hit, anchor) {
        if (actions)
            Navigator.openPopover("Ui/ActionMenu.qml", anchor, {
                    "actions": actions.of(hit)
                });
    }
    function sources(count) {
        return Trans.tr("search_source") + " " + count;
    }

    AdaptiveGrid {
        id: area
        anchors.fill: parent
        columnSpacing: found.grid ? 16 : 8
        delegate: found.grid ? cover : row
        focus: true
        itemHeight: found.grid ? itemWidth / 0.66 + 36 : 92
        padding: found.grid || found.width >= 600 ? 16 : 8
        phoneColumns: found.grid ? Math.min(12, Prefs.shelfGridCount) : 1
        reuseItems: true
        rowSpacing: found.grid ? 10 : 8
    }
    Component {
        id: row
        BookWidget {
            id: tile

            required property int count
            required property int index

            coverTap: () => found.tap(index)
            longPress: book => found.openMenu(book, tile)
            online: true
            showSourceStatus: found.showSourceStatus && count === 1
            tagText: count > 1 ? found.sources(count) : undefined
            tap: () => found.tap(index)

            trailing: Loader {
                property var hit: tile.book

                sourceComponent: tile.count > 1 ? more : found.actions ? menuButton : found.mark

                Component {
                    id: more
                    Icon {
                        color: Theme.onSurfaceVariant
                        name: "chevron_right"
                        size: 20
                    }
                }
                Component {
                    id: menuButton
                    MoreButton {
                        id: button
                        onClicked: found.openMenu(tile.book, button)
                    }
                }
            }

            Keys.onMenuPressed: found.openMenu(book, tile)

            RightClick {
                onClicked: found.openMenu(tile.book, tile)
            }
        }
    }
    Component {
        id: cover
        BookGridTile {
            id: gridTile

            required property int count
            required property int index

            caption: found.named ? face.name : face.origin
            longPress: book => found.openMenu(book, gridTile)
            online: true
            tap: () => found.tap(index)

            Keys.onMenuPressed: found.openMenu(book, gridTile)

            RightClick {
                onClicked: found.openMenu(gridTile.book, gridTile)
            }
            BookFace {
                id: face
                book: gridTile.book
            }
            AppText {
                anchors.bottom: parent.bottom
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 11
                height: 14
                text: found.named ? gridTile.count > 1 ? found.sources(gridTile.count) : face.origin : face.latestChapter
                width: parent.width
            }
        }
    }
}
