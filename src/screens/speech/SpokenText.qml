// The chapter that is read aloud. What is spoken stays in view, unless the user looks elsewhere; a double tap lets the voice go on
// from there.
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

ListView {
    id: list

    readonly property int place: Speech.paragraph
    readonly property int start: Speech.spokenStart

    // A paragraph may be longer than the view: the sentence counts.
    function follow() {
        if (rest.running || moving || place < 0)
            return;
        if (!itemAtIndex(place))
            positionViewAtIndex(place, ListView.Center);
        const row = itemAtIndex(place);
        if (!row)
            return;
        const part = Math.max(0, start) / Math.max(1, row.modelData.length);
        const wanted = row.y + part * row.height - 0.3 * height;
        const last = originY + contentHeight + bottomMargin - height;
        motion.scrollTo(Math.max(originY - topMargin, Math.min(wanted, last)));
    }

    Accessible.role: Accessible.List
    bottomMargin: 16
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    currentIndex: -1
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
        readonly property bool isSpoken: index === list.place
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
            text: row.isSpoken ? Highlight.markupAt(row.modelData, list.start, Speech.spokenText.length, Theme.primary) : row.modelData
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
        color: Theme.onSurfaceVariant
        font.pixelSize: 11
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("tts_doubleTap")
        width: list.width
    }

    Component.onCompleted: Qt.callLater(follow)
    onHeightChanged: Qt.callLater(follow)
    onMovementEnded: rest.restart()
    onPlaceChanged: Qt.callLater(follow)
    onStartChanged: Qt.callLater(follow)

    ScrollMotion {
        id: motion
        area: list
        property: "contentY"
    }
    // For a while the text stays where the user has moved it.
    Timer {
        id: rest
        interval: 8000

        onTriggered: list.follow()
    }
}
