// A row that shows a setting's value and offers the others in a popover:
//   PopoverMenuCell { title: …; value: logic.mode; items: [0, 1]; itemBuilder: mode => …; onSelected: mode => … }
import QtQuick
import Reader.Ui

Item {
    id: cell

    property color color: Theme.surfaceContainerLow
    // The text of an item.
    property var itemBuilder: item => String(item)
    property var items: []
    property string title
    property var value
    // The text of the value in the row.
    property var valueBuilder: itemBuilder

    signal selected(var item)
}
