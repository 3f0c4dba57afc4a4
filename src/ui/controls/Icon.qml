// A Material Symbol by its name, as https://fonts.google.com/icons lists them: Icon { name: "search" }.
import QtQuick
import Reader.Ui

Text {
    property bool filled: false
    property string name
    property real size: Theme.iconSize

    color: Theme.onSurface
    // The font turns the whole name into one glyph.
    font.family: filled ? "Reader Symbols - Filled" : "Reader Symbols - Outline"
    font.pixelSize: size
    height: size
    horizontalAlignment: Text.AlignHCenter
    text: name
    textFormat: Text.PlainText
    verticalAlignment: Text.AlignVCenter
    width: size
}
