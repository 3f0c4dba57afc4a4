// A row with a number to step up and down.
import QtQuick
import Reader.Ui

ListCell {
    id: cell

    property int max: 1000
    property int min: 0
    property real value: 0

    signal changed(int value)
}
