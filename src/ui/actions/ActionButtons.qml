// The buttons of what can be done, in a panel: ActionButtons { actions: logic.actions }. See action.h; in QML an action is
// written {label: "common_edit", symbol: "edit", run: () => …}.
import QtQuick
import Reader.Ui

Repeater {
    id: buttons

    property var actions: []
    // The sheet closes before the action begins.
    property bool closeFirst: false
    // What the button with the focus does, while all are made anew.
    property string focused

    // Not the actions themselves: their buttons stay when these change.
    model: actions.length

    onItemAdded: (index, item) => {
        if (focused === "" || item.symbol !== focused)
            return;
        focused = "";
        item.forceActiveFocus(Qt.TabFocusReason);
    }
    onItemRemoved: (index, item) => {
        if (item.activeFocus)
            focused = item.symbol;
    }

    PanelButton {
        readonly property var entry: buttons.actions[index] ?? null
        required property int index

        badge: entry?.badge ?? 0
        busy: entry?.busy ?? false
        closeFirst: buttons.closeFirst
        enabled: entry?.enabled ?? true
        filled: entry?.filled ?? false
        label: entry ? Trans.tr(entry.label) : ""
        symbol: entry?.symbol ?? ""

        onClicked: entry.run()
    }
}
