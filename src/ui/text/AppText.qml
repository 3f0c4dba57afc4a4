// Text in the colour and font of its theme. Markup in it stays as it is.
import QtQuick
import Reader.Ui

Text {
    color: Theme.onSurface
    font.family: Theme.fontFamily
    font.pixelSize: 14
    textFormat: Text.PlainText
}
