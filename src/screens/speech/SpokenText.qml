// The chapter that is read aloud. What is spoken stays in view, unless the user looks elsewhere; a double tap lets the voice go on
// from there.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

ListView {
    id: list
    function follow() {
        if (!rest.running && !moving && currentIndex >= 0)
            positionViewAtIndex(currentIndex, ListView.Center);
    }

    bottomMargin: 16
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    currentIndex: Speech.paragraph
    highlightFollowsCurrentItem: false
    model: Speech.paragraphs
    objectName: "spokenText"
    reuseItems: true
    spacing: 12
    topMargin: 8

    T.ScrollBar.vertical: ScrollLine {
    }
    delegate: Item {
        id: row

        required property int index
        readonly property bool isSpoken: index === Speech.paragraph
        required property string modelData

        Accessible.name: modelData
        Accessible.role: Accessible.Paragraph
        height: words.height
        width: list.width

        Accessible.onPressAction: Speech.toParagraph(index)

        AppText {
            id: words
            Accessible.ignored: true
            color: row.isSpoken ? Theme.onSurface : Theme.onSurfaceVariant
            font.pixelSize: 16
            lineHeight: 1.4
            text: {
                const text = row.modelData.trim();
                return row.isSpoken ? Highlight.markup(text, [Speech.spokenText.trim()], Theme.primary, true) : text;
            }
            textFormat: row.isSpoken ? Text.StyledText : Text.PlainText
            width: parent.width - 40
            wrapMode: Text.Wrap
            x: 20
        }
        TapHandler {
            onDoubleTapped: Speech.toParagraph(row.index)
        }
    }
    header: AppText {
        bottomPadding: 12
        color: Theme.outline
        font.pixelSize: 11
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("tts_doubleTap")
        width: list.width
    }

    Component.onCompleted: Qt.callLater(follow)
    onCurrentIndexChanged: Qt.callLater(follow)
    onHeightChanged: Qt.callLater(follow)
    onMovementEnded: rest.restart()

    // The user reads there.
    Timer {
        id: rest
        interval: 8000

        onTriggered: list.follow()
    }
}
