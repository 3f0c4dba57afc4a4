// A cover from a file of the program, or a drawn one; that, and the user's default one, have the title on them.
import QtQuick
import Reader.Ui

Item {
    id: cover

    // The file is a cover that was taken out of a book.
    property bool coverEmbedded: false
    readonly property bool drawn: picture.file === "" || image.status === Image.Error
    // The default one may have changed.
    readonly property var picture: Pictures.revision < 0 ? null : Pictures.placeholder(src, title, coverEmbedded)
    property real radius: 0
    // A file's name, a picture of the program ("assets/…") or nothing.
    property string src
    property string title

    Accessible.ignored: true

    Rectangle {
        anchors.fill: parent
        color: Theme.primary
        radius: cover.radius
        visible: width > 0 && height > 0 && image.status !== Image.Ready && drawing.status !== Image.Ready
    }
    FileImage {
        id: image
        anchors.fill: parent
        file: cover.picture.file
        radius: cover.radius
    }
    Image {
        id: drawing
        anchors.fill: parent
        asynchronous: true
        source: cover.drawn ? Pictures.drawnCover(cover.title, cover.radius * Screen.devicePixelRatio) : ""
        sourceSize: image.sourceSize
    }
    AppText {
        id: text

        // A line's end belongs between words. Titles without blanks have none: two lines of them are as long as each other.
        readonly property real half: Math.ceil(cover.title.length / 2) * font.pixelSize + 1
        readonly property bool halved: /^[^\x20-\x7e]+$/.test(cover.title) && cover.title.length * font.pixelSize > room && half <= room
        readonly property real room: cover.width * (cover.drawn ? 0.7 : 0.9)

        Accessible.ignored: true
        // In the middle of the board, without the spine.
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: cover.drawn ? parent.width * 0.04 : 0
        color: "white"
        elide: Text.ElideRight
        font.pixelSize: 11
        horizontalAlignment: Text.AlignHCenter
        maximumLineCount: 2
        style: cover.drawn ? Text.Normal : Text.Outline
        styleColor: "#80000000"
        text: cover.title
        visible: cover.drawn || cover.picture.titled
        width: halved ? half : room
        wrapMode: Text.Wrap
    }
}
