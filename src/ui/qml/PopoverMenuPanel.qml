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

    // The popover has closed by then.
    signal selected(var item)
}
