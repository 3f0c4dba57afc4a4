// A row that leads to a place in the book: a title, and below it the text there.
import QtQuick
import Reader.Ui

PressArea {
    id: row

    // At the end of the title's line.
    property string note
    property string title
    default property alias words: holder.data

    Accessible.name: title
    implicitHeight: holder.y + holder.height + 10

    background: Rectangle {
        color: Theme.secondaryContainer

        StateLayer {
            control: row
            radius: 0
        }
        Rectangle {
            anchors.bottom: parent.bottom
            color: Qt.alpha(Theme.primary, 0.15)
            height: 1
            width: parent.width - 32
            x: 16
        }
    }
    contentItem: Item {
        AppText {
            id: heading
            color: Theme.primary
            elide: Text.ElideRight
            font.pixelSize: 12
            text: row.title
            width: Math.min(implicitWidth, parent.width - 32 - (row.note === "" ? 0 : noteLabel.width + 8))
            x: 16
            y: 8
        }
        AppText {
            id: noteLabel
            anchors.baseline: heading.baseline
            anchors.left: heading.right
            anchors.leftMargin: 8
            color: Theme.secondary
            font.pixelSize: 11
            text: row.note
        }
        Row {
            id: holder
            anchors.top: heading.bottom
            anchors.topMargin: 4
            spacing: 8
            width: parent.width - 32
            x: 16
        }
    }
}
