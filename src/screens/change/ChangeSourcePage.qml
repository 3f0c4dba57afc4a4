// Other sources for a book.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ChangeSourceLogic logic

    title: Trans.tr("book_changeSource") + (logic.name === "" ? "" : " · " + logic.name)

    actions: SearchTools {
        run: page.logic.run
    }

    SearchView {
        anchors.fill: parent
        focus: true
        run: page.logic.run
        showSourceStatus: true

        mark: TagWidget {
            readonly property bool used: page.logic.isUsed(parent.hit)

            color: used ? Theme.primaryContainer : Theme.surfaceContainerHighest
            text: Trans.tr(used ? "search_using" : "search_trail")
            textColor: used ? Theme.onPrimaryContainer : Theme.onSurfaceVariant
            visible: used || page.logic.wasTried(parent.hit)
            width: visible ? implicitWidth : 0
        }

        onTap: row => page.logic.press(row)
    }
}
