// A book in a list. A tap, a long press and a tap on the cover open it, unless a page has other plans:
//   BookWidget { book: …; isEdit: logic.editing; isSelected: …; tap: book => logic.toggle(book) }
import QtQuick
import QtQuick.Templates as T
import Reader.Ui

PressArea {
    id: tile

    required property var book
    property var coverTap: () => face.read()
    property bool isEdit: false
    property bool isSelected: false
    property var longPress: () => face.read()
    // The book is a search hit, not one of the shelf.
    property bool online: false
    property bool showSourceStatus: false
    // A tap on the source's name.
    property var sourceTap: null
    // Takes the place of the source's name; empty for none.
    property var tagText
    property var tap: () => face.read()
    // Takes the place of the "more" button.
    property alias trailing: trailingRow.data

    Accessible.description: [face.author, online ? face.kind : face.unread, tag.visible ? tag.text : ""].filter(text => text !== "").join(", ")
    Accessible.name: face.name
    chosen: isSelected
    implicitHeight: 92
    implicitWidth: 320
    role: isEdit ? Accessible.CheckBox : Accessible.Button

    background: Rectangle {
        color: Qt.alpha(Theme.surfaceContainerLow, 0.5)
        radius: 5
        visible: !face.isAdvert
    }
    contentItem: Item {
        visible: !face.isAdvert

        Loader {
            active: tile.isEdit
            anchors.verticalCenter: parent.verticalCenter
            x: 12

            sourceComponent: Icon {
                color: tile.isSelected ? Theme.primary : Theme.onSurfaceVariant
                filled: tile.isSelected
                name: tile.isSelected ? "check_box" : "check_box_outline_blank"
            }
        }
        CoverWidget {
            id: cover
            book: tile.book
            height: 92
            // Whole pixels keep it sharp.
            width: 61
            x: tile.isEdit ? 44 : 0

            // A MouseArea would take a swipe for a tap where the list scrolls no further.
            T.AbstractButton {
                Accessible.ignored: true
                anchors.fill: parent
                focusPolicy: Qt.NoFocus
                hoverEnabled: false

                onClicked: tile.coverTap(tile.book)
                onPressAndHold: tile.longPress(tile.book)
            }
            Loader {
                active: tile.showSourceStatus
                anchors.bottom: parent.bottom
                width: parent.width

                // Along the lower edge, with its round corners.
                sourceComponent: Item {
                    clip: true
                    height: 16

                    Rectangle {
                        anchors.bottom: parent.bottom
                        color: face.sourceColor
                        height: 2 * parent.height
                        radius: 5
                        width: parent.width
                    }
                    AppText {
                        anchors.centerIn: parent
                        color: 0.3 * face.sourceColor.r + 0.6 * face.sourceColor.g + 0.1 * face.sourceColor.b > 0.45 ? "black" : "white"
                        elide: Text.ElideRight
                        font.pixelSize: 11
                        text: face.sourceStatus
                        width: Math.min(implicitWidth, parent.width - 4)
                    }
                }
            }
        }
        Column {
            anchors.left: cover.right
            anchors.leftMargin: 12
            anchors.right: parent.right
            anchors.rightMargin: 12 + (more.visible ? more.width : trailingRow.width)
            anchors.verticalCenter: parent.verticalCenter
            spacing: tile.online || name.isLong ? 3 : 5

            Item {
                id: titleRow
                height: name.height
                width: parent.width

                AppText {
                    id: name

                    // The metrics measure anew each time.
                    readonly property real full: metrics.advanceWidth
                    readonly property bool isLong: full > room
                    readonly property real room: titleRow.width - (tag.visible ? tag.width + 8 : 0) - (dot.visible ? dot.width + 4 : 0)

                    elide: Text.ElideRight
                    // Shrinks until it fits on two lines; words leave a part of them empty.
                    font.pixelSize: Math.max(12, Math.min(isLong && tile.online ? 13 : 16, Math.floor(16 * 1.85 * room / full)))
                    lineHeight: 0.88
                    maximumLineCount: 2
                    text: face.name
                    width: isLong ? room : Math.ceil(full) + 1
                    wrapMode: Text.Wrap

                    TextMetrics {
                        id: metrics
                        font.family: name.font.family
                        font.pixelSize: 16
                        text: name.text
                    }
                }
                Dot {
                    id: dot
                    anchors.left: name.right
                    anchors.leftMargin: 4
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.error
                    size: 6
                    visible: !tile.online && face.hasUpdate
                }
                TagWidget {
                    id: tag

                    readonly property bool isSource: tile.tagText === undefined

                    anchors.right: parent.right
                    anchors.verticalCenter: parent.verticalCenter
                    icon: isSource && tile.sourceTap ? "cancel" : ""
                    text: isSource ? face.origin : tile.tagText
                    visible: text !== "" && (tile.online || !face.hidesOrigin)

                    MouseArea {
                        anchors.fill: parent
                        enabled: tag.icon !== ""

                        onClicked: tile.sourceTap(tile.book)
                    }
                }
            }
            DottedRow {
                first: face.author
                second: tile.online ? face.kind : face.unread
                width: parent.width
            }
            Loader {
                active: tile.online
                visible: active
                width: parent.width

                sourceComponent: Column {
                    spacing: 3

                    Line {
                        text: face.latestChapter
                        width: parent.width
                    }
                    // A title on two lines takes its room.
                    Line {
                        text: face.intro
                        visible: name.lineCount < 2
                        width: parent.width
                    }
                }
            }
            DottedRow {
                first: face.lastCheck
                second: face.latestChapter
                visible: !tile.online
                width: parent.width - (face.loading ? 18 : 0)

                Loader {
                    active: face.loading
                    anchors.left: parent.right
                    anchors.leftMargin: 6
                    anchors.verticalCenter: parent.verticalCenter

                    sourceComponent: ProgressRing {
                        implicitWidth: 12
                    }
                }
            }
        }
        MoreButton {
            id: more
            anchors.right: parent.right
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
            visible: trailingRow.children.length === 0

            onClicked: face.openPanel()
        }
        // Above the cover, which would hide a part of its frame.
        StateLayer {
            control: tile
            radius: 5
        }
    }

    onClicked: tap(book)
    onPressAndHold: longPress(book)

    BookFace {
        id: face
        book: tile.book
    }
    Loader {
        active: face.isAdvert
        anchors.fill: parent

        sourceComponent: GoodsBookWidget {
            book: tile.book
            isEdit: tile.isEdit
            rightPadding: trailingRow.width
            showsMore: trailingRow.children.length === 0
        }
    }
    Row {
        id: trailingRow
        anchors.right: parent.right
        anchors.rightMargin: 4
        anchors.verticalCenter: parent.verticalCenter
    }

    // Two texts with a dot between them; the first keeps at least half.
    component DottedRow: Item {
        property alias first: firstLine.text
        property alias second: secondLine.text

        implicitHeight: firstLine.implicitHeight

        Line {
            id: firstLine
            width: Math.min(implicitWidth, Math.max(parent.width / 2, parent.width - secondLine.implicitWidth - 15))
        }
        Dot {
            id: between
            anchors.left: firstLine.right
            anchors.leftMargin: 6
            anchors.verticalCenter: parent.verticalCenter
            visible: firstLine.text !== "" && secondLine.text !== ""
        }
        Line {
            id: secondLine
            anchors.left: firstLine.text === "" ? parent.left : between.right
            anchors.leftMargin: firstLine.text === "" ? 0 : 6
            anchors.right: parent.right
        }
    }
    component Line: AppText {
        color: Theme.onSurfaceVariant
        elide: Text.ElideRight
        font.pixelSize: 11
        maximumLineCount: 1
    }
}
