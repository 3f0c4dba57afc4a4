// A round button over a picture.
import QtQuick
import Reader.Ui

IconButton {
    color: "white"
    fill: "#80000000"
    iconSize: 16
    padding: 6
    radius: width / 2
}
