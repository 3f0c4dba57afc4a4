// A line of the import dialog: a short name, and what belongs to it.
import QtQuick
import Reader.Ui

Row {
    id: row

    property bool bold: false
    property color color: Theme.onSurface
    property string label
    property string text

    spacing: 8
    width: parent?.width ?? 0

    AppText {
        color: row.color
        font.bold: row.bold
        font.pixelSize: 12
        text: row.label
        width: 80
        wrapMode: Text.Wrap
    }
    AppText {
        color: row.color
        font.bold: row.bold
        font.pixelSize: 12
        lineHeight: 1.2
        text: row.text
        width: row.width - 88
        wrapMode: Text.Wrap
    }
}
