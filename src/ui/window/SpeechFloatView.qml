// The voice, over all other pages: what is heard, to pause it, to end it, or to go to its own page. It can be dragged aside.
import QtQuick
import Reader.Ui

Item {
    id: area

    readonly property bool isBar: Prefs.speechFloat === "bar" && !isSmall
    // Over a page that is read it hides as little as it can.
    readonly property bool isSmall: Navigator.current.startsWith("/read3rd")
    // Where the user has put it; at first at the left, since rows have their switches and menus at the right.
    property point place: Qt.point(0, Infinity)

    // Over anything but a page it would hide buttons.
    visible: Navigator.bare && Speech.bookUrl !== "" && Prefs.speechFloat !== "disabled" && !Navigator.current.startsWith("/speech")

    Rectangle {
        id: ground
        border.color: Theme.outlineVariant
        color: Theme.surfaceContainerHigh
        height: parts.height + 2 * parts.y
        objectName: "speechFloat"
        opacity: area.isSmall && !steer.hovered ? 0.6 : 1
        radius: area.isSmall ? height / 2 : 12
        width: parts.width + 2 * parts.x
        x: Math.max(12, Math.min(area.place.x, area.width - width - 12))
        y: Math.max(52, Math.min(area.place.y, area.height - 72 - height, Toast.floor - 12 - height))

        Grid {
            id: parts
            columns: area.isBar ? 4 : 1
            spacing: 4
            verticalItemAlignment: Grid.AlignVCenter
            x: area.isSmall ? 1 : 6
            y: x

            PressArea {
                Accessible.name: Trans.tr("book_speech") + ": " + Speech.bookName
                height: 52
                visible: !area.isSmall
                width: 40

                onClicked: Navigator.open("/speech")

                CoverWidget {
                    anchors.fill: parent
                    book: Speech.book
                }
                Rectangle {
                    anchors.bottom: parent.bottom
                    color: Theme.primary
                    height: 3
                    width: parent.width * Speech.progress
                }
            }
            PressArea {
                Accessible.ignored: true
                focusPolicy: Qt.NoFocus
                height: 48
                visible: area.isBar
                width: Math.min(320, area.width - 190)

                onClicked: Navigator.open("/speech")

                Column {
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 4
                    width: parent.width - 8
                    x: 4

                    AppText {
                        elide: Text.ElideRight
                        font.pixelSize: 13
                        font.weight: Font.Bold
                        text: Speech.bookName
                        width: parent.width
                    }
                    AppText {
                        color: Theme.onSurfaceVariant
                        elide: Text.ElideRight
                        font.pixelSize: 11
                        text: Speech.chapterTitle
                        width: parent.width
                    }
                }
            }
            IconButton {
                id: steer
                color: Theme.primary
                filled: true
                iconSize: 24
                label: Trans.tr(Speech.isPlaying ? "tts_pause" : "tts_play")
                padding: 8
                symbol: Speech.isPlaying ? "pause" : "play_arrow"

                onClicked: Speech.toggle()

                ProgressRing {
                    anchors.centerIn: parent
                    running: visible
                    visible: Speech.isPlaying && Speech.isWaiting
                    width: 34
                }
            }
            IconButton {
                iconSize: 18
                label: Trans.tr("common_close")
                padding: 11
                symbol: "close"
                visible: !area.isSmall

                onClicked: Speech.stop()
            }
        }
        DragHandler {
            property point start

            target: null

            onActiveChanged: start = Qt.point(ground.x, ground.y)
            onTranslationChanged: {
                if (active)
                    area.place = Qt.point(start.x + translation.x, start.y + translation.y);
            }
        }
    }
}
