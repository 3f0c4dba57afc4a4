// A figure between its name and a note.
import QtQuick
import Reader.Ui

Column {
    property alias caption: captionText.text
    property alias note: noteText.text
    property alias parts: value.parts

    spacing: 4

    AppText {
        id: captionText
        font.pixelSize: 12
    }
    DurationText {
        id: value
        unitSize: 12
    }
    AppText {
        id: noteText
        color: Theme.onSurfaceVariant
        font.pixelSize: 11
    }
}
