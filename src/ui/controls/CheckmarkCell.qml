// A row that one can choose: the chosen one has a check mark.
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property bool isChecked: false

    Accessible.checkable: true
    Accessible.checked: isChecked
    Accessible.role: Accessible.RadioButton

    trailing: Icon {
        color: Theme.primary
        name: "check"
        opacity: cell.isChecked ? 1 : 0
        size: 12
    }
}
