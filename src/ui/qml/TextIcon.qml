// The first letter of a name on a colour of its own: for sites and sources without a picture.
import QtQuick
import Reader.Ui

Rectangle {
    property string text

    Accessible.ignored: true
    height: 32
    radius: 5
    width: 32
}
