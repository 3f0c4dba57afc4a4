// The line above or below a page's text. Without a chapter and a progress of its own it follows the page in view.
import QtQuick
import Reader.Reading
import Reader.Ui

Item {
    id: bar

    property string chapter: logic.chapterTitle
    readonly property var corners: logic.frame.corners
    readonly property bool isEmpty: lineHeight === 0
    property bool isFoot: false
    readonly property real lineHeight: isFoot ? logic.frame.footHeight : logic.frame.headHeight
    required property Reader3rdLogic logic
    property string progress: logic.progressText
    readonly property rect text: logic.frame.textArea

    height: lineHeight

    // Close to the page's text. A page that curls is seen as a picture, where letters come to lie on other pixels unless a
    // point has whole ones. As a picture of their own, which begins and ends between two pixels, they stay where they are.
    // Software draws them there anyway, and cuts layers on sharp screens.
    Item {
        // The pixels of a point. A window has whole ones, a point of its height may have a little less than the screen's.
        readonly property real across: Math.floor(bar.width * Screen.devicePixelRatio) / Math.max(1, bar.width)
        readonly property real down: Math.floor(page.height * Screen.devicePixelRatio) / Math.max(1, page.height)
        readonly property Item page: bar.parent

        height: Math.ceil(Math.max(left.height, right.height) * down) / down
        layer.enabled: bar.logic.flip.curls && Screen.devicePixelRatio % 1 !== 0 && GraphicsInfo.api !== GraphicsInfo.Software
        layer.textureSize: Qt.size(Math.round(width * across), Math.round(height * down))
        visible: !bar.isEmpty
        width: bar.width
        y: Math.round((bar.y + (bar.isFoot ? 0 : bar.height - height)) * down) / down - bar.y

        BookStatusWidget {
            id: left
            anchors.verticalCenter: parent.verticalCenter
            bar: bar
            maximumWidth: (bar.text.width - 16) / 2
            status: bar.corners[bar.isFoot ? 2 : 0]
            x: bar.text.x
        }
        BookStatusWidget {
            id: right
            anchors.verticalCenter: parent.verticalCenter
            bar: bar
            maximumWidth: left.maximumWidth
            status: bar.corners[bar.isFoot ? 3 : 1]
            x: bar.text.x + bar.text.width - width
        }
    }
}
