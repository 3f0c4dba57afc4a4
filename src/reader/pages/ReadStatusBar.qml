// The line above or below a page's text. Without a chapter and a progress of its own it follows the page in view.
import QtQuick
import Reader.Ui

Item {
    id: bar

    property string chapter: logic.chapterTitle
    readonly property var corners: logic.frame.corners
    readonly property bool isEmpty: lineHeight === 0
    property bool isFoot: false
    readonly property real lineHeight: isFoot ? logic.frame.footHeight : logic.frame.headHeight
    required property var logic
    property string progress: logic.progressText
    readonly property rect text: logic.frame.textArea

    height: lineHeight

    // Close to the page's text.
    Item {
        anchors.bottom: bar.isFoot ? undefined : parent.bottom
        anchors.top: bar.isFoot ? parent.top : undefined
        height: Math.max(left.height, right.height)
        visible: !bar.isEmpty
        width: bar.text.width
        x: bar.text.x

        BookStatusWidget {
            id: left
            anchors.verticalCenter: parent.verticalCenter
            bar: bar
            maximumWidth: (parent.width - 16) / 2
            status: bar.corners[bar.isFoot ? 2 : 0]
        }
        BookStatusWidget {
            id: right
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            bar: bar
            maximumWidth: left.maximumWidth
            status: bar.corners[bar.isFoot ? 3 : 1]
        }
    }
}
