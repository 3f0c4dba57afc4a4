// A book's introduction; a long one opens when it is pressed.
import QtQuick
import Reader.Ui

PressArea {
    id: intro

    property bool open: false

    Accessible.name: Trans.tr("book_intro") + ": " + text
    enabled: label.truncated || open
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    padding: 12

    background: Rectangle {
        color: Theme.surfaceContainerLow
        radius: Theme.radius

        StateLayer {
            control: intro
        }
    }
    contentItem: Column {
        spacing: 6

        AppText {
            color: Theme.secondary
            font.pixelSize: 12
            text: Trans.tr("book_intro")
        }
        AppText {
            id: label
            elide: Text.ElideRight
            font.pixelSize: 13
            lineHeight: 1.35
            maximumLineCount: intro.open ? 1000 : 5
            text: intro.text
            width: parent.width
            wrapMode: Text.Wrap
        }
        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            color: Theme.onSurfaceVariant
            name: intro.open ? "expand_less" : "expand_more"
            size: 16
            visible: intro.enabled
        }
    }

    onClicked: open = !open
}
