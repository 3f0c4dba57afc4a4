// A picture from a file, decoded no larger than it is shown.
import QtQuick
import Reader.Ui

Image {
    property string file
    property int fit: Image.PreserveAspectCrop
    property real radius: 0

    Accessible.ignored: true
    asynchronous: true
    fillMode: fit
    // Another picture may have come in under the same name.
    source: Pictures.revision < 0 ? "" : Pictures.url(file, radius * Screen.devicePixelRatio, fit)
    // A whole picture may tell its own height.
    sourceSize: Qt.size(Math.ceil(width * Screen.devicePixelRatio), fit === Image.PreserveAspectCrop ? Math.ceil(height * Screen.devicePixelRatio) : 0)
}
