// A book's cover: from the network, from a file, or drawn. Set `book`, or the single values.
import QtQuick
import Reader.Ui

PaperFrame {
    id: cover

    property var book
    property bool coverEmbedded: face.coverEmbedded
    property string coverUrl: face.coverUrl
    property string customCoverUrl: face.customCoverUrl
    readonly property bool online: /^http/i.test(src)
    readonly property string src: customCoverUrl || coverUrl
    property string title: face.name

    // As NetImage.failed.
    signal failed(int status, string message)

    Accessible.ignored: true
    radius: 5
    waits: loader.item?.loading ?? false

    BookFace {
        id: face
        book: cover.book
    }
    Loader {
        id: loader
        anchors.fill: parent
        sourceComponent: cover.online ? picture : drawnCover
    }
    Component {
        id: picture
        NetImage {
            book: cover.book
            placeholder: drawnCover
            radius: cover.radius
            url: cover.src

            onFailed: (status, message) => {
                face.coverFailed(status);
                cover.failed(status, message);
            }
        }
    }
    Component {
        id: drawnCover
        PlaceholderImage {
            coverEmbedded: cover.coverEmbedded
            radius: cover.radius
            src: cover.src
            title: cover.title
        }
    }
}
