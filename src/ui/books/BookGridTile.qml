// A book in a grid: its cover with the name below. Gestures as with BookWidget.
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    required property var book
    // The line below the cover.
    property string caption: online ? face.origin : face.name
    property real coverHeight: Math.round(width / 0.66)
    property bool isEdit: false
    property bool isSelected: false
    property var longPress: () => face.read()
    // The book is a search hit, not one of the shelf.
    property bool online: false
    property var tap: () => face.read()

    Accessible.description: online ? face.origin : face.unread
    Accessible.name: face.name
    chosen: isSelected
    implicitHeight: coverHeight + 46
    implicitWidth: 100
    role: isEdit ? Accessible.CheckBox : Accessible.Button

    contentItem: Item {
        visible: !face.isAdvert

        CoverWidget {
            id: cover
            book: tile.book
            height: tile.coverHeight
            width: parent.width

            StateLayer {
                control: tile
                radius: cover.radius
            }
            Loader {
                active: face.loading
                anchors.margins: 4
                anchors.right: parent.right
                anchors.top: parent.top

                sourceComponent: Rectangle {
                    color: "#80000000"
                    implicitHeight: 24
                    implicitWidth: 24
                    radius: 12

                    ProgressRing {
                        anchors.centerIn: parent
                        color: "white"
                        implicitWidth: 14
                    }
                }
            }
            Loader {
                active: tile.isEdit
                anchors.bottom: parent.bottom
                anchors.margins: 6
                anchors.right: parent.right

                sourceComponent: ChoiceMark {
                    chosen: tile.isSelected
                }
            }
            ImageButton {
                anchors.bottom: parent.bottom
                anchors.margins: 4
                anchors.right: parent.right
                label: Trans.tr("common_moreMenu")
                symbol: "more_horiz"
                visible: !tile.isEdit && !tile.online

                onClicked: face.openPanel()
            }
        }
        Column {
            anchors.top: cover.bottom
            anchors.topMargin: 2
            width: parent.width

            AppText {
                elide: Text.ElideRight
                font.pixelSize: 12
                height: 16
                text: tile.caption
                verticalAlignment: Text.AlignVCenter
                width: parent.width
            }
            AppText {
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 11
                height: 14
                text: face.origin
                verticalAlignment: Text.AlignVCenter
                visible: !tile.online && !face.hidesOrigin
                width: parent.width
            }
            AppText {
                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 11
                height: 14
                text: face.unread
                verticalAlignment: Text.AlignVCenter
                visible: !tile.online
                width: Math.min(implicitWidth, parent.width - 8)

                Dot {
                    anchors.left: parent.right
                    anchors.leftMargin: 2
                    color: Theme.error
                    size: 5
                    visible: face.hasUpdate
                    y: 2
                }
            }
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

        sourceComponent: GoodsBookGridTile {
            book: tile.book
            coverHeight: tile.coverHeight
            isEdit: tile.isEdit
        }
    }
}
