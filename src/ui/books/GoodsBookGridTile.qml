// Something advertised among the books of a grid. A tap opens its link, unless a page sets another.
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    // The one that stands for the item.
    required property var book
    property real coverHeight: Math.round(width / 0.66)
    property bool isEdit: false
    property var tap: () => face.openLink()

    Accessible.description: face.intro
    Accessible.name: face.name
    implicitHeight: coverHeight + 46
    implicitWidth: 100
    role: Accessible.Link

    contentItem: Item {
        CoverWidget {
            id: cover
            book: tile.book
            height: tile.coverHeight
            width: parent.width

            StateLayer {
                control: tile
                radius: cover.radius
            }
            ChoiceMark {
                anchors.bottom: parent.bottom
                anchors.margins: 6
                anchors.right: parent.right
                visible: tile.isEdit
            }
        }
        AppText {
            id: name
            anchors.top: cover.bottom
            anchors.topMargin: 2
            elide: Text.ElideRight
            font.pixelSize: 12
            height: 16
            text: face.name
            verticalAlignment: Text.AlignVCenter
            width: parent.width
        }
        AppText {
            anchors.top: name.bottom
            color: Theme.dark ? "#ffab40" : "#b35900"
            elide: Text.ElideRight
            font.pixelSize: 11
            lineHeight: 14
            lineHeightMode: Text.FixedHeight
            maximumLineCount: 2
            text: face.intro
            width: parent.width
            wrapMode: Text.Wrap
        }
    }

    onClicked: tap()

    BookFace {
        id: face
        book: tile.book
    }
}
