// A row with a title, a slider between two buttons, and the number.
import QtQuick
import Reader.Ui

Item {
    id: stepper

    property color color: "white"
    // A preference to follow.
    property string listenKey
    property int max: 100
    property int min: 0
    property string title
    property int value: 0

    signal changed(int value)
}
