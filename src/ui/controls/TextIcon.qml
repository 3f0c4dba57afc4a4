// The first letter of a name on a colour of its own: for sites and sources without a picture.
import QtQuick
import Reader.Ui

Rectangle {
    id: icon

    // How far the letter stands above the middle.
    property real lift: 0
    property string text

    color: Pictures.letterColor(text)
    height: 32
    radius: 5
    width: 32

    AppText {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: -icon.lift
        color: "white"
        font.pixelSize: 16
        // On light colours white would hardly be seen.
        style: 0.3 * icon.color.r + 0.6 * icon.color.g + 0.1 * icon.color.b > 0.6 ? Text.Outline : Text.Normal
        styleColor: "#60000000"
        text: Pictures.firstLetter(icon.text)
    }
}
