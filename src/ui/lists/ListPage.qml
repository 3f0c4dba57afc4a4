// The page of a list that is searched and managed:
//   ListPage {
//       id: page
//       required property ShelfLogic logic
//       editor: logic.editor               // a ListEditor: the rows, the selected ones and what can be done to them
//       emptyButtons: EmptyButton { preset: "rule" }
//       load: logic.reload                 // a Reload
//       menu: logic.menu                   // Actions; "manage" comes before them
//       searchHint: Trans.tr("source_hint")    // without one there is the title
//       delegate: RecordCell { required property string name; editor: page.editor; title: name; onOpened: … }
//       onSearch: text => logic.keyword = text
//   }
// Further views, such as a filter, lie over the rows.
import QtQuick
import Reader.Ui

PageFrame {
    id: page

    property alias delegate: grid.delegate
    required property ListEditor editor
    property alias emptyButtons: emptyView.buttons
    property alias emptyIcon: emptyView.icon
    property string emptyTitle: Trans.tr("empty_title_common")
    // Below the rows, over the buttons of the manage mode.
    property alias footer: footerColumn.data
    property alias grid: grid
    // Above the rows.
    property alias header: headerColumn.data
    property alias itemHeight: grid.itemHeight
    property alias load: emptyView.load
    // Where one page shows several lists, each waits anew.
    property alias loading: emptyView.loading
    property var menu: []
    property alias overlay: over.data
    property alias searchHint: field.hint
    property alias searchText: field.text
    // Before the menu.
    property alias tools: toolRow.data

    signal search(string text)

    Accessible.name: title || searchHint
    focus: true

    actions: [
        Row {
            id: toolRow
        },
        PopoverButton {
            label: Trans.tr("common_moreCommand")
            symbol: "add"

            popover: ActionMenu {
                actions: [{
                        "label": page.editor.active ? "common_exitManage" : "common_manage",
                        "symbol": "checklist",
                        "run": () => page.editor.active = !page.editor.active
                    }].concat(Array.from(page.menu))
            }
        }
    ]
    titleView: [
        RTextField {
            id: field
            anchors.verticalCenter: parent?.verticalCenter
            color: Theme.surfaceContainerHigh
            hint: ""
            visible: hint !== ""
            width: parent?.width ?? 0

            onChanged: text => page.search(text)
            onClear: page.search("")
        }
    ]

    Keys.onPressed: event => {
        const control = event.modifiers === Qt.ControlModifier;
        if (event.key === Qt.Key_Escape && editor.active)
            editor.active = false;
        else if (control && event.key === Qt.Key_F && field.visible)
            field.forceActiveFocus(Qt.ShortcutFocusReason);
        else if (control && event.key === Qt.Key_A && editor.active && !event.isAutoRepeat)
            editor.toggleAll();
        else
            return;
        event.accepted = true;
    }
    onSearch: grid.scrollToTop()

    Column {
        id: headerColumn
        width: parent.width
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: footerColumn.top
        anchors.top: headerColumn.bottom
        focus: true
        gradual: true
        itemHeight: 54
        model: page.editor.list
        objectName: "records"
        padding: 16
        reuseItems: true
        width: parent.width
    }
    EmptyWidget {
        id: emptyView
        anchors.fill: grid
        icon: "inbox"
        title: field.text === "" ? page.emptyTitle : Trans.tr("empty_title_search", {
                "m": field.text
            })
        visible: grid.count === 0
    }
    Item {
        id: over
        anchors.fill: grid
    }
    Column {
        id: footerColumn
        anchors.bottom: bar.top
        width: parent.width
    }
    BottomNavigationPanel {
        id: bar
        anchors.bottom: parent.bottom
        hasClose: true
        shown: page.editor.active

        onClose: page.editor.active = false

        ActionButtons {
            actions: bar.visible ? page.editor.actions : []
        }
    }
}
