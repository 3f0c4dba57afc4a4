// A row with a switch: SwitchCell { title: …; value: logic.on; onChanged: value => logic.on = value }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property bool value: false

    signal changed(bool value)

    chosen: value
    role: Accessible.CheckBox

    trailing: Item {
        height: 24
        width: 36

        // Shows the value; the row takes the presses.
        AppSwitch {
            Accessible.ignored: true
            anchors.centerIn: parent
            chosen: cell.value
            enabled: false
            opacity: 1
            size: 18
        }
    }

    onTap: changed(!value)
}
