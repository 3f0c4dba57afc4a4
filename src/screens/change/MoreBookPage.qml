// Editions of one book, to pick one.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property MoreBookLogic logic

    title: logic.title

    FoundBooks {
        anchors.fill: parent
        focus: true
        model: page.logic.hits
        showSourceStatus: true

        onTap: row => page.logic.press(row)
    }
}
