// The search of the open book's text.
import QtQuick
import Reader.Ui

PlaceListView {
    id: view
    searches: true

    delegate: PlaceRow {
        id: hit

        required property string chapter
        required property string excerpt
        required property string heading

        Accessible.description: excerpt
        title: heading
        width: ListView.view?.width ?? 0

        onClicked: view.places.toFts(chapter)

        HighlightText {
            color: Theme.secondary
            font.pixelSize: 12
            highlightColor: Theme.onSecondaryContainer
            text: hit.excerpt
            width: parent.width
            words: [view.places.keyword]
        }
    }

    // After the panel, which leaves the keyboard to the pages.
    onVisibleChanged: {
        if (visible)
            Qt.callLater(() => forceActiveFocus());
    }
}
