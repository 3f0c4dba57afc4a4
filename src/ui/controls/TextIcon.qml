// The first letter of a name on a colour of its own: for sites and sources without a picture.
import QtQuick
import Reader.Ui

Rectangle {
    id: icon

    property string text

    color: Pictures.letterColor(text)
    height: 32
    radius: 5
    width: 32

    AppText {
        anchors.centerIn: parent
        color: "white"
        font.pixelSize: 16
        text: Pictures.firstLetter(icon.text)
    }
}
