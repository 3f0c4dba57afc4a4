// A popover with choices side by side, wrapped into rows. It is used like PopoverMenu.
import QtQuick
import Reader.Ui

Popover {
    id: menu

    // The text of an item.
    property var itemBuilder: item => String(item)
    property var items: []
    property real maxHeight: Infinity
    property real maxWidth: Infinity
    property real minHeight: 0
    property real minWidth: 0
    // The item that is highlighted.
    property var value

    signal selected(var item)

    ScrollArea {
        implicitHeight: Math.max(menu.minHeight, Math.min(contentHeight, menu.maxHeight))
        implicitWidth: Math.max(menu.minWidth, flow.childrenRect.width)

        Flow {
            id: flow
            spacing: 8
            width: Math.min(menu.room, menu.maxWidth)

            MenuChoices {
                menu: menu
                tiles: true
            }
        }
    }
}
