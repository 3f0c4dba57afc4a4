// A picture from the network, kept on disk.
import QtQuick
import Reader.Ui

Item {
    id: picture

    // Shown in place of what can't be loaded; it may declare `property string error`.
    property Component errorView
    property int fit: Image.PreserveAspectCrop
    // A map of what the server has to be told.
    property var headers: ({})
    // Shown in place of no address, and of failures without `errorView`.
    property Component placeholder
    // Shown while it loads; it may declare `property real progress`, 0 to 1 or negative when nobody knows.
    property Component progressView
    property real radius: 0
    property bool showProgress: false
    property string url

    // With the server's answer, 0 when there was none.
    signal failed(int status, string message)
}
