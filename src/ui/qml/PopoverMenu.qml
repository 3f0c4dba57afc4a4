// A popover with choices below each other:
//   PopoverMenu { items: [0, 1]; value: logic.type; itemBuilder: type => Trans.tr("…"); onSelected: type => … }
import QtQuick
import Reader.Ui

Popover {
    id: menu

    // The text of an item.
    property var itemBuilder: item => String(item)
    property var items: []
    property real maxHeight: 480
    property real maxWidth: 160
    property real spacing: 4
    // The item that is highlighted.
    property var value

    // The popover has closed by then.
    signal selected(var item)
}
