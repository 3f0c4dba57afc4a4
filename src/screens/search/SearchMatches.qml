// While the user types: the books of the library that fit, and the ways to look elsewhere.
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: matches

    required property SearchLogic logic

    Column {
        id: ways
        spacing: 8
        width: parent.width - 32
        x: 16
        y: 8

        ListCell {
            subtitle: matches.logic.scope
            title: Trans.tr("search_do") + " “" + matches.logic.keyword.trim() + "”"
            width: parent.width

            leading: Icon {
                color: Theme.primary
                name: "travel_explore"
            }

            onTap: matches.logic.search(matches.logic.keyword)
        }
        WebSearchRow {
            keyword: matches.logic.keyword
            web: matches.logic.web
            width: parent.width
        }
        SectionHeader {
            bottomPadding: 0
            leftPadding: 0
            rightPadding: 0
            title: Trans.tr("search_books") + " " + matches.logic.books.count
            topPadding: 0
            width: parent.width

            actions: ChoiceChip {
                chosen: matches.logic.onlyShelf
                role: Accessible.CheckBox
                text: Trans.tr("search_shelf")

                onClicked: matches.logic.onlyShelf = !matches.logic.onlyShelf
            }
        }
    }
    AdaptiveGrid {
        anchors.bottom: parent.bottom
        anchors.top: ways.bottom
        columnSpacing: 8
        focus: true
        itemHeight: 92
        model: matches.logic.books
        padding: matches.width >= 600 ? 16 : 8
        reuseItems: true
        width: parent.width

        delegate: BookWidget {
        }
    }
}
