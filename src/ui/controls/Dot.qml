// A small dot: grey between the texts of a row, or red for what is new.
import QtQuick
import Reader.Ui

Rectangle {
    property real size: 3

    Accessible.ignored: true
    color: Theme.outline
    height: size
    radius: size / 2
    width: size
}
