// An article in a list: its picture before, behind or above its title and what it says.
import QtQuick
import Reader.Screens
import Reader.Ui

PressArea {
    id: tile

    required property string image
    required property var imageHeaders
    required property string key
    // How many lines of its text the article shows; 0 shows all of it, and of the title.
    property int lines: 1
    // An RssArticleLogic.
    required property RssArticleLogic logic
    property bool pictureAtEnd: false
    property real pictureHeight: 44
    property real pictureWidth: 44
    readonly property real rounding: upright || pictureAtEnd ? 2 : 4
    required property string summary
    required property string title
    // The picture stands above the texts.
    property bool upright: false

    Accessible.description: summary
    Accessible.name: title
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    padding: upright ? 0 : 8
    role: Accessible.Button

    background: Rectangle {
        color: tile.upright ? "transparent" : Theme.surfaceContainerLow
        radius: Theme.radius

        StateLayer {
            control: tile
        }
    }
    contentItem: Item {
        implicitHeight: tile.upright ? frame.height + 66 : Math.max(frame.height, texts.height)

        PaperFrame {
            id: frame
            height: tile.pictureHeight
            radius: tile.rounding
            waits: picture.loading
            width: tile.pictureWidth
            x: tile.pictureAtEnd ? parent.width - width : 0
            y: tile.upright ? 0 : (parent.height - height) / 2

            NetImage {
                id: picture
                anchors.fill: parent
                headers: tile.imageHeaders
                placeholder: cover
                progressView: cover
                radius: tile.rounding
                showProgress: true
                url: tile.image
            }
            ProgressRing {
                anchors.centerIn: parent
                visible: tile.logic.opening === tile.key
            }
        }
        Column {
            id: texts
            spacing: 2
            width: parent.width - (tile.upright ? 0 : frame.width + 12)
            x: tile.upright || tile.pictureAtEnd ? 0 : frame.width + 12
            y: tile.upright ? frame.height + 6 : Math.max(0, (parent.height - height) / 2)

            AppText {
                Accessible.ignored: true
                elide: tile.lines > 0 ? Text.ElideRight : Text.ElideNone
                font.pixelSize: 14
                maximumLineCount: tile.lines > 0 ? 1 : 100
                text: tile.title
                width: parent.width
                wrapMode: Text.Wrap
            }
            AppText {
                Accessible.ignored: true
                color: Theme.secondary
                elide: tile.lines > 0 ? Text.ElideRight : Text.ElideNone
                font.pixelSize: 12
                maximumLineCount: tile.lines > 0 ? tile.lines : 100
                text: tile.summary
                visible: text !== ""
                width: parent.width
                wrapMode: Text.Wrap
            }
        }
    }

    onClicked: logic.open(key)

    Component {
        id: cover
        PlaceholderImage {
            radius: tile.rounding
            title: tile.title
        }
    }
}
