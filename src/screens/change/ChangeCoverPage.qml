// Covers for a book: the user's own pictures over those that sources have.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ChangeCoverLogic logic

    title: Trans.tr("book_cover") + (logic.name === "" ? "" : " · " + logic.name)

    actions: SearchTools {
        run: page.logic.run
    }

    SearchStatus {
        id: status
        run: page.logic.run
        width: parent.width
    }
    AutoScrollRow {
        id: own
        height: 122
        spacing: 12
        width: parent.width - 32
        x: 16
        y: status.height + 8

        PressArea {
            id: add
            Accessible.name: Trans.tr("common_importImage")
            height: parent.height
            width: 80

            background: Rectangle {
                color: Theme.surfaceContainer
                radius: 5

                StateLayer {
                    control: add
                }
            }
            contentItem: Icon {
                color: Theme.primary
                name: "add_photo_alternate"
                size: 28
            }

            onClicked: page.logic.importPictures()
        }
        CoverChoice {
            label: Trans.tr("group_defaulted")
            src: "assets/image/cover.png"
        }
        Repeater {
            model: page.logic.pictures

            CoverChoice {
                required property string modelData

                label: modelData
                src: modelData
            }
        }
    }
    AdaptiveGrid {
        id: covers
        anchors.bottom: parent.bottom
        anchors.top: own.bottom
        focus: true
        itemHeight: itemWidth / 0.66 + 20
        model: page.logic.covers
        padding: 16
        phoneColumns: 3
        reuseItems: true
        rowSpacing: 10
        width: parent.width

        delegate: BookGridTile {
            id: tile
            function choose(book) {
                Route.close(page.logic.coverOf(book));
            }

            longPress: choose
            online: true
            tap: choose

            CurrentMark {
                visible: page.logic.cover !== "" && page.logic.coverOf(tile.book) === page.logic.cover
            }
        }
    }
    RefreshView {
        anchors.fill: covers
        area: covers.view

        onRefresh: page.logic.run.reload()
    }
    Loader {
        active: page.logic.covers.count === 0
        anchors.fill: covers

        sourceComponent: EmptyWidget {
            icon: "image_search"
            loading: page.logic.run.running
            minHeight: 0
        }
    }

    component CoverChoice: PressArea {
        id: choice

        property string label
        required property string src

        Accessible.name: label
        height: own.height
        width: 80

        contentItem: CoverWidget {
            coverUrl: choice.src
            title: page.logic.name

            StateLayer {
                control: choice
                radius: 5
            }
            CurrentMark {
                visible: page.logic.cover === choice.src
            }
        }

        onClicked: Route.close(src)
    }
    component CurrentMark: Icon {
        color: Theme.primary
        filled: true
        name: "check_circle"
        x: 4
        y: 4
    }
}
