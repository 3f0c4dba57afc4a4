// A book's cover: from the network, from a file, or drawn. Set `book`, or the single values.
import QtQuick
import Reader.Ui

Item {
    id: cover

    property var book
    property bool coverEmbedded: false
    property string coverUrl
    property string customCoverUrl
    property real radius: 5
    property string title

    // As NetImage.failed.
    signal failed(int status, string message)
}
