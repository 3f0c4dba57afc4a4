// The sources that have a book.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property MoreResultLogic logic

    title: logic.title

    FoundBooks {
        actions: page.logic.actions
        anchors.fill: parent
        focus: true
        model: page.logic.hits

        onTap: row => page.logic.press(row)
    }
}
