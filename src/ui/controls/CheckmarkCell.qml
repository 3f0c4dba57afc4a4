// A row that one can choose: the chosen one has a check mark.
import QtQuick
import Reader.Ui

ListCell {
    id: cell
    role: Accessible.RadioButton

    trailing: Icon {
        color: Theme.primary
        name: "check"
        opacity: cell.chosen ? 1 : 0
        size: 12
    }
}
