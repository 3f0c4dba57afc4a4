// The page of the book sources or of the feeds, over their service: searched, filtered and managed.
import QtQuick
import Reader.Screens
import Reader.Ui

ListPage {
    id: page

    property bool filtering: false
    readonly property SourceScope scope: service.scope
    required property var service

    editor: service.editor
    load: service.reload
    menu: service.menu

    overlay: [
        // A press beside the filter closes it, and isn't for the row below.
        MouseArea {
            acceptedButtons: Qt.AllButtons
            anchors.fill: parent
            visible: page.filtering

            onClicked: {
                page.filtering = false;
                page.grid.forceActiveFocus();
            }
        },
        SlidePanel {
            direction: "top"
            show: page.filtering
            width: parent.width
            z: 1

            FilterPanel {
                filter: page.scope.filter
                width: parent.width

                // Escape closes it, not the page.
                Component.onCompleted: forceActiveFocus()
                onClosed: again => {
                    page.filtering = false;
                    page.grid.forceActiveFocus();
                    if (again)
                        page.service.reload.now();
                }
            }
        }
    ]
    tools: IconButton {
        readonly property bool active: page.scope.filter.active

        color: active ? Theme.primary : Theme.onSurfaceVariant
        filled: active
        label: Trans.tr("shelf_filter_title")
        symbol: "filter_alt"

        onClicked: page.filtering = !page.filtering
    }

    Component.onCompleted: searchText = scope.keyword
    onSearch: text => scope.search(text)
}
