// The articles of one category of a feed, in the style that the feed asks for.
import QtQuick
import Reader.Screens
import Reader.Ui

PagedView {
    id: list

    // An RssArticleLogic.
    required property RssArticleLogic logic

    area: holder.item?.area ?? null
    count: logic.articles.count
    pages: logic.pages

    Component.onCompleted: pages.refresh()

    Loader {
        id: holder
        anchors.fill: parent
        focus: true
        sourceComponent: list.logic.style === 2 ? board : list.logic.style === 0 ? rows : whole
    }
    Component {
        id: board
        AdaptiveGrid {
            readonly property Flickable area: view

            coverLabelHeight: 66
            focus: true
            gradual: true
            model: list.logic.articles
            padding: 16
            phoneColumns: 2
            reuseItems: true
            rowSpacing: 16

            delegate: ArticleTile {
                logic: list.logic
                pictureHeight: height - 66
                pictureWidth: width
                upright: true
            }
        }
    }
    Component {
        id: rows
        AdaptiveGrid {
            readonly property Flickable area: view

            focus: true
            gradual: true
            itemHeight: 92
            model: list.logic.articles
            padding: 16
            reuseItems: true

            delegate: ArticleTile {
                lines: 3
                logic: list.logic
                pictureAtEnd: true
                pictureHeight: 60
                pictureWidth: 90
            }
        }
    }
    Component {
        id: whole
        RowList {
            id: column

            readonly property Flickable area: column

            bottomMargin: 16
            focus: true
            leftMargin: 16
            model: list.logic.articles
            rightMargin: 16
            spacing: 8
            topMargin: 16

            delegate: ArticleTile {
                lines: 0
                logic: list.logic
                width: column.width - 32
            }
        }
    }
}
