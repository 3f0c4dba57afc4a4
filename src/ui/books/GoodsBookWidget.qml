// Something advertised among the books of a list. A tap opens its link.
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    // The one that stands for the item.
    required property var book
    property bool isEdit: false
    property bool showsMore: trailingRow.children.length === 0
    property alias trailing: trailingRow.data

    Accessible.description: face.intro
    Accessible.name: face.name
    implicitHeight: 92
    implicitWidth: 320
    role: Accessible.Link

    background: Rectangle {
        color: Qt.alpha(Theme.surfaceContainerLow, 0.5)
        radius: 5

        StateLayer {
            control: tile
        }
    }
    contentItem: Item {
        Item {
            id: checkBox
            clip: true
            height: parent.height
            width: tile.isEdit ? 48 : 0

            Behavior on width  {
                NumberAnimation {
                    duration: 300
                }
            }

            // Adverts can't be chosen.
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.onSurfaceVariant
                name: "check_box_outline_blank"
                visible: tile.isEdit
                x: 12
            }
        }
        CoverWidget {
            id: cover
            anchors.left: checkBox.right
            book: tile.book
            height: 92
            width: 61
        }
        Column {
            anchors.left: cover.right
            anchors.leftMargin: 12
            anchors.right: parent.right
            anchors.rightMargin: 12 + (more.visible ? more.width : trailingRow.width)
            anchors.verticalCenter: parent.verticalCenter
            spacing: 4

            Item {
                height: name.implicitHeight
                width: parent.width

                AppText {
                    id: name
                    elide: Text.ElideRight
                    font.pixelSize: 16
                    text: face.name
                    width: Math.min(implicitWidth, parent.width - tag.width - 8)
                }
                TagWidget {
                    id: tag
                    anchors.left: name.right
                    anchors.leftMargin: 8
                    anchors.verticalCenter: parent.verticalCenter
                    text: Trans.tr("book_sponsorLink")
                }
            }
            AppText {
                color: Theme.secondary
                elide: Text.ElideRight
                font.pixelSize: 12
                text: face.kind
                visible: text !== ""
                width: parent.width
            }
            AppText {
                color: Theme.dark ? "#ffab40" : "#b35900"
                elide: Text.ElideRight
                font.pixelSize: 12
                maximumLineCount: 2
                text: face.intro
                width: parent.width
                wrapMode: Text.Wrap
            }
        }
        // There is nothing more to do with it; but the rows of a list look alike.
        Icon {
            id: more
            anchors.right: parent.right
            anchors.rightMargin: 14
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.onSurfaceVariant
            name: "more_horiz"
            visible: tile.showsMore
        }
        Row {
            id: trailingRow
            anchors.right: parent.right
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
        }
    }

    onClicked: face.openLink()

    BookFace {
        id: face
        book: tile.book
    }
}
