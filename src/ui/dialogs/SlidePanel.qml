// Slides its child in from an edge of its parent, and out again. It starts hidden, and then follows `show`:
//   SlidePanel { direction: "bottom"; show: logic.menuShown; Bar { … } }
// The child may also be a file: `source`, with the `values` that it is made with.
import QtQuick
import Reader.Ui

Item {
    id: panel

    // What is to be shown from the beginning is in place then, and doesn't wait for the next time.
    property bool atOnce: false
    default property Component child
    // "top", "bottom", "left" or "right"; "over" fades in over the whole parent, and is gone at once.
    property string direction: "bottom"
    // The child stays made while it is hidden.
    property bool keepChild: false
    property bool ready: false
    property bool show: false
    // 0 hidden, 1 in place.
    property real shown: 0
    property url source
    readonly property bool upright: direction === "top" || direction === "bottom"
    property var values

    // Bit by bit while it isn't needed yet. A loader forgets the values when it is switched off or has to hurry.
    function make() {
        loader.active = false;
        loader.asynchronous = !show;
        if (source.toString() !== "")
            loader.setSource(source, values);
        loader.active = true;
    }
    function run() {
        if (show && (loader.status !== Loader.Ready || emptying.running))
            make();
        emptying.stop();
        slide.stop();
        slide.to = show ? 1 : 0;
        slide.duration = direction === "over" && !show ? 0 : 300 * Math.abs(slide.to - shown);
        slide.start();
    }

    enabled: show
    height: upright ? loader.implicitHeight : parent?.height ?? 0
    opacity: direction === "over" ? shown : 1
    visible: shown > 0
    width: upright || direction === "over" ? parent?.width ?? 0 : loader.implicitWidth
    x: direction === "right" && parent ? parent.width - width : 0
    y: direction === "bottom" && parent ? parent.height - height : 0

    Component.onCompleted: {
        if (direction === "bottom")
            Toast.keepClearOf(panel);
        if (keepChild || show)
            make();
        if (atOnce && show)
            shown = 1;
        ready = true;
    }
    onShowChanged: {
        if (ready)
            run();
    }

    NumberAnimation {
        id: slide
        easing.type: Easing.InOutQuad
        property: "shown"
        target: panel

        onFinished: {
            if (!panel.show && !panel.keepChild)
                emptying.start();
        }
    }
    Timer {
        id: emptying
        interval: 1
        repeat: true

        onTriggered: {
            (Loaders.last(loader) ?? loader).active = false;
            running = loader.active;
        }
    }
    // A right click on it isn't for what lies below.
    RightClick {
    }
    Loader {
        id: loader

        readonly property real away: 1.1 * (1 - panel.shown)

        active: false
        height: panel.height
        sourceComponent: panel.child
        width: panel.width
        x: panel.direction === "left" ? -away * width : panel.direction === "right" ? away * width : 0
        y: panel.direction === "top" ? -away * height : panel.direction === "bottom" ? away * height : 0
    }
}
