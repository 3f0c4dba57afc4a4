// Places in the open book, to search and to open: a tab of the side panel.
//   PlaceListView { places: logic.bookmarks; delegate: … }       // a PlaceList
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

FocusScope {
    id: view

    property alias delegate: list.delegate
    required property var places
    // Whoever opens it wants to type, not to choose.
    property bool searches: false

    SearchHead {
        id: head
        count: Trans.tr("read_toc_total", {
                "total": list.count
            })
        focus: view.searches
        positive: view.places.positive
        text: view.places.keyword
        textColor: Theme.primary
        width: parent.width

        onChanged: text => view.places.keyword = text
        onReversed: view.places.toggleOrder()
    }
    RowList {
        id: list
        anchors.bottom: parent.bottom
        anchors.top: head.bottom
        anchors.topMargin: 8
        focus: !view.searches
        model: view.places.list
        reuseItems: true
        width: parent.width

        T.ScrollBar.vertical: ScrollLine {
            // Wide enough to be grasped, for lists of thousands.
            implicitWidth: 20
            padding: 7
        }
    }
}
