// Holds one entry of the navigator: puts its view in place, lays a veil below it and lets it come and go.
import QtQuick
import Reader.Ui

FocusScope {
    id: frame

    // The first page is there at once, and so is one that takes the place of another.
    property bool animated: true
    // The frame of that other page. It stays in sight until this one's view has something to show: `property bool ready`.
    property Item former
    readonly property bool isPage: route.kind === Route.Page
    readonly property bool isReady: view !== null && view.ready !== false
    required property Route route
    property real shown: 0
    property Item successor
    property Item view

    // Its view has left: nobody needs the frame any more.
    signal gone

    function leave() {
        former?.leave();
        shown = 0;
        // Closed before its entrance began: nothing moves that could end.
        if (shown === 0)
            gone();
    }

    anchors.fill: parent
    visible: !route.covered && (shown > 0 || !former)

    Behavior on shown  {
        enabled: frame.animated && !frame.successor

        NumberAnimation {
            duration: frame.isPage ? 180 : frame.route.kind === Route.Sheet ? 220 : 150
            easing.type: Easing.InOutQuad
        }
    }

    Component.onCompleted: {
        view = route.createItem(holder);
        if (former)
            former.successor = frame;
        else
            shown = 1;
        if (route.top)
            forceActiveFocus();
    }
    onIsReadyChanged: {
        if (!isReady || !former)
            return;
        shown = 1;
        animated = true;
        former.leave();
    }
    onShownChanged: {
        route.shown = shown;
        if (shown === 0 && !route.open)
            gone();
    }

    Connections {
        function onChanged() {
            if (!frame.route.open && !frame.successor)
                frame.leave();
            else if (frame.route.open && frame.route.top && !frame.activeFocus)
                frame.forceActiveFocus();
        }

        target: frame.route
    }
    Rectangle {
        anchors.fill: parent
        color: "black"
        opacity: frame.shown * (frame.route.kind === Route.Popover ? 0.1 : 0.4)
        visible: !frame.isPage
    }
    // Nothing below may be reached, by no button, wheel or hovering mouse.
    MouseArea {
        acceptedButtons: Qt.LeftButton | Qt.RightButton | Qt.MiddleButton
        anchors.fill: parent
        enabled: frame.route.open
        hoverEnabled: true

        // A view with `property bool dismissible: false` wants an answer, be it Escape.
        onClicked: {
            if (!frame.isPage && frame.view?.dismissible !== false)
                frame.route.back();
        }
        // Its first click was for the button that has opened the view.
        onDoubleClicked: {
        }
        onPressed: Qt.inputMethod.commit()
        onWheel: wheel => wheel.accepted = true
    }
    Item {
        id: holder

        readonly property bool fills: frame.isPage || frame.route.kind === Route.Popover
        readonly property bool isSheet: frame.route.kind === Route.Sheet
        // A view with `property bool fullscreen` may take the whole window.
        readonly property real margin: frame.view?.fullscreen === true ? 0 : 24

        height: fills ? parent.height : Math.min(frame.view?.implicitHeight ?? 0, isSheet ? parent.height * 0.9 : parent.height - 2 * margin)

        // Letters lose strokes when they themselves are scaled. Drawn in software, a layer would be cut on sharp screens.
        layer.enabled: scale !== 1 && GraphicsInfo.api !== GraphicsInfo.Software
        layer.smooth: true
        opacity: isSheet || frame.route.kind === Route.Popover ? 1 : frame.shown
        scale: frame.route.kind === Route.Dialog ? 0.94 + 0.06 * frame.shown : 1
        width: fills ? parent.width : isSheet ? Math.min(parent.width, frame.view?.implicitWidth || 640) : Math.min(frame.view?.implicitWidth ?? 0, parent.width - 2 * margin)
        x: frame.isPage ? Math.round((1 - frame.shown) * Math.min(80, parent.width * 0.2)) : Math.round((parent.width - width) / 2)
        y: fills ? 0 : isSheet ? Math.round(parent.height - height * frame.shown) : Math.round((parent.height - height) / 2)

        // Presses between its controls don't count as presses beside it. The button that goes back does so everywhere.
        MouseArea {
            acceptedButtons: Qt.LeftButton | Qt.RightButton | Qt.MiddleButton
            anchors.fill: parent
            visible: !holder.fills
        }
        Binding {
            property: "width"
            target: frame.view
            value: holder.width
        }
        Binding {
            property: "height"
            target: frame.view
            value: holder.height
        }
    }
    // What takes its leave can't be pressed any more: a second click would count for what lies below it. Popovers see to
    // that themselves.
    MouseArea {
        acceptedButtons: Qt.AllButtons
        anchors.fill: holder
        visible: !frame.route.open && frame.route.kind !== Route.Popover
    }
}
