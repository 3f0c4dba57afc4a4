// Everything in the window: the open pages and what lies over all of them.
import QtQuick
import Reader.Ui

Rectangle {
    // 0 to 1: how far the user has turned the brightness down.
    property real dimming: 0

    signal twoFingerTap

    color: Theme.surface

    NavigatorView {
        anchors.fill: parent
        focus: true
    }
    ProgressingFloatView {
        anchors.fill: parent
        visible: count > 0 && !Navigator.current.startsWith("/read3rd")
    }
    // The first frame doesn't wait for it.
    Loader {
        anchors.fill: parent
        asynchronous: true

        sourceComponent: SpeechFloatView {
        }
    }
    TwoFingerTapDetector {
        anchors.fill: parent

        onTwoFingerTap: parent.twoFingerTap()
    }
    BusyView {
        anchors.fill: parent
    }
    ToastView {
        anchors.fill: parent
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: 0.85 * parent.dimming
        visible: opacity > 0
    }
}
