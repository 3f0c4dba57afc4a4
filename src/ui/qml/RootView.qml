// Everything in the window: the open pages and what lies over all of them.
import QtQuick
import Reader.Ui

Rectangle {
    color: Theme.surface

    NavigatorView {
        anchors.fill: parent
        focus: true
    }
    BusyView {
        anchors.fill: parent
    }
    ToastView {
        anchors.fill: parent
    }
}
