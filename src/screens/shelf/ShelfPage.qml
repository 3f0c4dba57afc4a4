// The bookshelf.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property bool editing: logic.editor.active
    readonly property bool isWide: width >= 600
    required property ShelfLogic logic
    property bool searching: false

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

            onClicked: page.logic.openFilter()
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
        PopoverButton {
            label: Trans.tr("common_moreMenu")
            symbol: "more_vert"
            visible: !page.searching && !page.editing

            popover: ActionMenu {
                actions: page.logic.menu
            }
        },
        IconButton {
            label: Trans.tr(page.editing ? "common_exitManage" : "common_close")
            symbol: "close"
            visible: page.searching || page.editing

            onClicked: page.stop()
        }
    ]
    leading: DrawerButton {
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
        else if (control && event.key === Qt.Key_A && editing && !event.isAutoRepeat)
            logic.editor.toggleAll();
        else
            return;
        event.accepted = true;
    }

    Connections {
        function onAllWanted() {
            page.stop();
        }

        target: page.logic
    }
    Binding {
        property: "inSight"
        target: page.logic
        value: page.visible
    }
    ShelfBar {
        id: bar
        logic: page.logic
        shown: !page.searching
        width: parent.width
    }
    ShelfNoticeBar {
        id: notice
        anchors.top: bar.bottom
        notice: page.logic.notice
        width: parent.width
    }
    Column {
        id: jobs
        anchors.top: notice.bottom
        width: parent.width

        Repeater {
            model: page.logic.jobs

            ShelfJobBar {
                required property var modelData

                job: modelData
                width: jobs.width
            }
        }
    }
    ShelfBooks {
        id: books
        anchors.bottom: editPanel.top
        anchors.top: jobs.bottom
        focus: true
        logic: page.logic
        width: parent.width
    }
    Loader {
        active: page.logic.books.count === 0
        anchors.fill: books

        sourceComponent: ShelfEmpty {
            logic: page.logic
        }
    }
    BottomNavigationPanel {
        id: editPanel
        anchors.bottom: parent.bottom
        shown: page.editing

        ActionButtons {
            actions: page.logic.editor.actions
        }
    }
}
