// Asks for a line of text: closes with it, trimmed, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    property string hint
    property string text
}
