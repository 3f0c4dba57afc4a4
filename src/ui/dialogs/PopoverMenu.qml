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
    property alias spacing: list.spacing
    // The symbol before an item's text.
    property var symbolBuilder: item => ""
    // The item that is highlighted.
    property var value

    signal selected(var item)

    onPlacedChanged: Qt.callLater(list.showValue)

    ScrollArea {
        id: list

        readonly property real widest: {
            let width = 0;
            for (let i = 0; i < choices.count; ++i)
                width = Math.max(width, choices.itemAt(i)?.implicitWidth ?? 0);
            return width;
        }

        function showValue() {
            const choice = choices.itemAt(menu.items.indexOf(menu.value));
            if (choice)
                contentY = Math.max(0, Math.min(choice.y + (choice.height - height) / 2, contentHeight - height));
        }

        implicitHeight: Math.min(contentHeight, menu.maxHeight)
        implicitWidth: Math.min(widest, menu.maxWidth, menu.room)
        spacing: 4

        MenuChoices {
            id: choices
            menu: menu
        }
    }
}
