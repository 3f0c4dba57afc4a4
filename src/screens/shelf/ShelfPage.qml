// The bookshelf.
import QtQuick
import Reader.Ui

PageFrame {
    id: page

    readonly property bool editing: logic.editor.active
    readonly property bool isWide: width >= 600
    required property var logic
    property bool searching: false

    function openFilter() {
        Navigator.openSheet("Screens/ShelfFilterSheet.qml", {
                "filter": logic.filter
            });
    }
    function openLayout() {
        Navigator.openSheet("Screens/ShelfLayoutSheet.qml");
    }
    function stop() {
        searching = false;
        logic.keyword = "";
        if (editing)
            logic.filter.clear();
        logic.editor.active = false;
        books.forceActiveFocus();
    }

    focus: true
    title: searching ? "" : editing ? Trans.tr("source_selected") + " " + logic.books.selectedCount : Trans.tr("home_shelf")

    actions: [
        IconButton {
            label: Trans.tr("shelf_search")
            symbol: "search"
            visible: !page.searching && !page.editing

            onClicked: page.searching = true
        },
        IconButton {
            color: page.logic.filter.active ? Theme.primary : Theme.onSurfaceVariant
            filled: page.logic.filter.active
            label: Trans.tr("shelf_filter_title")
            symbol: "filter_alt"
            visible: page.editing

            onClicked: page.openFilter()
        },
        IconButton {
            label: Trans.tr("shelf_update")
            symbol: "refresh"
            visible: page.isWide && !page.searching && !page.editing

            onClicked: page.logic.update()
        },
        IconButton {
            label: Trans.tr(Prefs.shelfGrid ? "shelf_toList" : "shelf_toGrid")
            symbol: Prefs.shelfGrid ? "view_list" : "grid_view"
            visible: page.isWide && !page.searching && !page.editing

            onClicked: Prefs.shelfGrid = !Prefs.shelfGrid
        },
        ShelfMenu {
            shelf: page
            visible: !page.searching && !page.editing
        },
        IconButton {
            label: Trans.tr(page.editing ? "common_exitManage" : "common_close")
            symbol: "close"
            visible: page.searching || page.editing

            onClicked: page.stop()
        }
    ]
    leading: DrawerButton {
        visible: Prefs.drawer && !page.hasBack

        onClicked: page.logic.openDrawer()
    }
    titleView: Loader {
        active: page.searching
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width

        sourceComponent: RTextField {
            color: Theme.surfaceContainerHigh
            focus: true
            hint: Trans.tr("shelf_search")

            prefix: Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.onSurfaceVariant
                name: "search"
                width: 44
            }

            Component.onCompleted: forceActiveFocus()
            onChanged: text => page.logic.keyword = text
            onClear: page.logic.keyword = ""
        }
    }

    Keys.onPressed: event => {
        const control = event.modifiers === Qt.ControlModifier;
        if (event.key === Qt.Key_Escape && (searching || editing))
            stop();
        else if (control && event.key === Qt.Key_F)
            searching = true;
        else if (event.key === Qt.Key_F5)
            logic.update();
        else if (control && event.key === Qt.Key_A && editing)
            logic.editor.onAction("select");
        else
            return;
        event.accepted = true;
    }

    Binding {
        property: "inSight"
        target: page.logic
        value: page.visible
    }
    ShelfBar {
        id: bar
        logic: page.logic
        shelf: page
        shown: !page.searching
        width: parent.width
    }
    ShelfBooks {
        id: books
        anchors.bottom: editPanel.top
        anchors.top: bar.bottom
        focus: true
        logic: page.logic
        width: parent.width
    }
    Loader {
        active: page.logic.books.count === 0
        anchors.fill: books

        sourceComponent: ShelfEmpty {
            logic: page.logic
            shelf: page
        }
    }
    BottomNavigationPanel {
        id: editPanel
        anchors.bottom: parent.bottom
        shown: page.editing

        Repeater {
            model: page.logic.editor.actions.length

            PanelButton {
                readonly property var entry: page.logic.editor.actions[index]
                required property int index

                enabled: entry.enabled
                label: Trans.tr(entry.label)
                symbol: entry.symbol

                onClicked: page.logic.editor.onAction(entry.key)
            }
        }
    }
}
