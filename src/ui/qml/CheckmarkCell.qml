// A row that one can choose: the chosen one has a check mark.
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property bool isChecked: false
}
