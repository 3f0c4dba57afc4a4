// A small grey dot between the texts of a row.
import QtQuick
import Reader.Ui

Rectangle {
    Accessible.ignored: true
    color: Theme.outline
    height: 3
    radius: 1.5
    width: 3
}
