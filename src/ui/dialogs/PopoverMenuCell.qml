// A row that shows a setting's value and offers the others in a popover:
//   PopoverMenuCell { title: …; value: logic.mode; items: [0, 1]; itemBuilder: mode => …; onSelected: mode => … }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    // The text of an item.
    property var itemBuilder: item => String(item)
    property var items: []
    property var value
    // The text of the value in the row.
    property var valueBuilder: itemBuilder
    readonly property string valueText: value === undefined || value === null ? "" : valueBuilder(value)

    signal selected(var item)

    Accessible.description: valueText

    trailing: Row {
        spacing: 4

        Rectangle {
            id: valueBox
            anchors.verticalCenter: parent.verticalCenter
            color: Qt.alpha(cell.color, 0.5)
            height: label.height
            width: label.width

            AppText {
                id: label
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 11
                text: cell.valueText
                width: Math.min(implicitWidth, 80)
            }
        }
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            name: "chevron_right"
            size: Theme.menuIconSize
        }
    }

    onTap: Navigator.openPopover(choices, valueBox)

    Component {
        id: choices
        PopoverMenuPanel {
            itemBuilder: cell.itemBuilder
            items: cell.items
            label: cell.title
            value: cell.value

            onSelected: item => cell.selected(item)
        }
    }
}
