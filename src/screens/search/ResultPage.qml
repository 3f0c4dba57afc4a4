// What the book sources find for a keyword.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ResultLogic logic

    title: logic.keyword

    actions: [
        IconButton {
            label: Trans.tr(page.logic.grid ? "shelf_toList" : "shelf_toGrid")
            symbol: page.logic.grid ? "view_list" : "grid_view"

            onClicked: page.logic.grid = !page.logic.grid
        },
        SearchTools {
            run: page.logic.run
        }
    ]

    SearchView {
        actions: page.logic.actions
        anchors.fill: parent
        focus: true
        grid: page.logic.grid
        run: page.logic.run

        ways: WebSearchRow {
            centred: true
            keyword: page.logic.keyword
            web: page.logic.web
            width: Math.min(400, page.width - 32)
        }

        onTap: row => page.logic.press(row)
    }
}
