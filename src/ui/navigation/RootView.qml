// Everything in the window: the open pages and what lies over all of them.
import QtQuick
import Reader.Ui

Rectangle {
    id: root

    // The engine collects its garbage when its texts have doubled, but from 128 KB on: each page of a long list has as much. With
    // this one it waits for 2 MB.
    readonly property var ballast: " ".repeat(1048576)
    // 0 to 1: how far the user has turned the brightness down.
    property real dimming: 0
    // The first frame doesn't wait for what lies over the pages.
    property bool isUp: false

    signal twoFingerTap

    color: Theme.surface

    // What a window that grows shows before its next frame.
    Binding {
        property: "color"
        target: root.Window.window
        value: root.color
    }
    NavigatorView {
        anchors.fill: parent
        focus: !BusyOverlay.shown
        veil: busy
    }
    Connections {
        function onAfterAnimating() {
            Qt.callLater(() => root.isUp = true);
        }

        enabled: !root.isUp
        target: root.Window.window
    }
    Loader {
        active: root.isUp
        anchors.fill: parent
        asynchronous: true
        source: "ProgressingFloatView.qml"
    }
    Loader {
        active: root.isUp
        anchors.fill: parent
        asynchronous: true
        source: "SpeechFloatView.qml"
    }
    TwoFingerTapDetector {
        anchors.fill: parent

        onTwoFingerTap: {
            if (!BusyOverlay.shown)
                parent.twoFingerTap();
        }
    }
    BusyView {
        id: busy
        anchors.fill: parent
    }
    Loader {
        active: root.isUp
        anchors.fill: parent
        asynchronous: true
        source: "ToastView.qml"
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: 0.85 * parent.dimming
        visible: opacity > 0
    }
}
