// Stands in for a page until its chapter is there.
import QtQuick
import Reader.Ui

Item {
    // Without a chapter, the table of contents is what is missing.
    property bool hasChapter: false

    // Most pages are there at once: nothing flashes up for them.
    SequentialAnimation {
        running: true

        PropertyAction {
            property: "opacity"
            target: column
            value: 0
        }
        PauseAnimation {
            duration: 250
        }
        NumberAnimation {
            duration: 150
            property: "opacity"
            target: column
            to: 1
        }
    }
    Column {
        id: column
        anchors.centerIn: parent
        spacing: 16

        ProgressRing {
            anchors.horizontalCenter: parent.horizontalCenter
        }
        BlinkingWidget {
            anchors.horizontalCenter: parent.horizontalCenter

            AppText {
                font.pixelSize: 12
                text: Trans.joined([Trans.tr(hasChapter ? "source_editor_content_content" : "read_chapters"), Trans.tr("common_loading")])
            }
        }
    }
}
