// The books of one category; more come when the user nears the end.
import QtQuick
import Reader.Screens
import Reader.Ui

PagedView {
    id: books

    // A ChildBooksLogic.
    required property ChildBooksLogic logic

    area: found.view
    count: logic.books.count
    emptyTitle: Trans.tr("empty_title_common")
    pages: logic.pages

    Component.onCompleted: logic.open()

    FoundBooks {
        id: found
        anchors.fill: parent
        focus: true
        model: books.logic.books

        onTap: row => books.logic.press(row)
    }
}
