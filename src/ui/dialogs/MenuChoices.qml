// The buttons of PopoverMenu and PopoverMenuPanel.
import QtQuick
import Reader.Ui

Repeater {
    id: choices

    required property Popover menu
    // Stand on a ground of their own, side by side.
    property bool tiles: false

    function focusOn(index) {
        itemAt((index + count) % count).forceActiveFocus(Qt.TabFocusReason);
    }

    model: menu.items

    AppButton {
        required property int index
        required property var modelData

        alignment: symbol === "" ? Qt.AlignHCenter : Qt.AlignLeft
        choosable: choices.menu.value !== undefined
        chosen: modelData === choices.menu.value
        fill: chosen ? Theme.primaryContainer : choices.tiles ? Theme.surfaceContainer : "transparent"
        focus: chosen || (index === 0 && !choices.menu.items.includes(choices.menu.value))
        foreground: choices.tiles && !chosen ? Theme.onSurface : Theme.primary
        role: Accessible.MenuItem
        symbol: choices.tiles ? "" : choices.menu.symbolBuilder(modelData) ?? ""
        text: choices.menu.itemBuilder(modelData)
        // Without a parent it is being taken down.
        width: !parent ? 0 : choices.tiles ? Math.min(implicitWidth, parent.width) : parent.width

        Keys.onDownPressed: choices.focusOn(index + 1)
        Keys.onLeftPressed: choices.focusOn(index - 1)
        Keys.onRightPressed: choices.focusOn(index + 1)
        Keys.onUpPressed: choices.focusOn(index - 1)
        onClicked: {
            choices.menu.leave();
            choices.menu.selected(modelData);
        }
    }
}
