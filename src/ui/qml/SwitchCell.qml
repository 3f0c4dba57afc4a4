// A row with a switch: SwitchCell { title: …; value: logic.on; onChanged: value => logic.on = value }
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property bool value: false

    signal changed(bool value)

    onTap: changed(!value)
}
