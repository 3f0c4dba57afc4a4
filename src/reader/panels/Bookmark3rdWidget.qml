// The open book's bookmarks.
import QtQuick
import Reader.Ui

PlaceListView {
    id: view
    delegate: SwipeRow {
        id: mark

        required property string ago
        required property string chapterName
        required property string markId
        required property string words

        actions: [{
                "label": "common_delete",
                "symbol": "delete",
                "danger": true,
                "run": () => view.places.remove(mark.markId)
            }]
        buttonWidth: 0.3
        width: ListView.view?.width ?? 0

        onDismissed: view.places.remove(markId)

        PlaceRow {
            Accessible.description: mark.words
            focus: true
            note: mark.ago
            title: mark.chapterName

            onClicked: view.places.toBookmark(mark.markId)

            Icon {
                id: symbol
                color: Theme.secondary
                name: "bookmark"
                size: 12
                y: 2
            }
            AppText {
                color: Theme.secondary
                elide: Text.ElideRight
                font.pixelSize: 12
                maximumLineCount: 4
                text: mark.words
                width: parent.width - symbol.width - 8
                wrapMode: Text.Wrap
            }
        }
    }
}
