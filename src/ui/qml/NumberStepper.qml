// A number between two buttons.
import QtQuick
import Reader.Ui

Item {
    id: stepper

    property int max: 1000
    property int min: 0
    property int step: 1
    property real value: 0

    signal changed(real value)
}
