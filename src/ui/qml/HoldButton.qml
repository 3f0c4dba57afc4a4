// A button that repeats while it is held: `tap` when it is pressed shortly; else `repeat` again and again, then `stop`.
import QtQuick
import Reader.Ui

IconButton {
    id: button

    property int interval: 200

    signal repeat
    signal stop
    signal tap
}
