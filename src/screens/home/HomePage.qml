// The tabs of the program: a bar at the foot of narrow windows, a rail beside wide ones, or a drawer.
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: page

    // The window comes up with the tabs alone, and the page behind them a frame later.
    property bool isUp: false
    readonly property bool isWide: width >= 600
    required property HomeLogic logic

    focus: true

    Keys.onPressed: event => {
        // Ctrl+1 to Ctrl+9.
        const tab = event.key - Qt.Key_1;
        if (event.modifiers === Qt.ControlModifier && tab >= 0 && tab < logic.tabs.length) {
            logic.tab = tab;
            event.accepted = true;
        }
    }

    Connections {
        function onAfterAnimating() {
            Qt.callLater(() => page.isUp = true);
        }

        enabled: !page.isUp
        target: page.Window.window
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.surface
    }
    FocusScope {
        id: pages
        anchors.bottom: bar.top
        anchors.left: rail.right
        anchors.right: parent.right
        anchors.top: parent.top
        enabled: !page.logic.drawerOpen
        focus: true

        Repeater {
            model: page.logic.pages

            // Made when it is first seen, and kept.
            KeepAliveWrapper {
                id: tab

                required property string modelData

                anchors.fill: parent
                focus: visible
                visible: page.isUp && modelData === page.logic.page

                onVisibleChanged: {
                    if (visible && page?.Route.top)
                        forceActiveFocus();
                }

                RouteView {
                    name: tab.modelData
                }
            }
        }
    }
    Loader {
        id: rail
        active: page.isWide && !page.logic.drawer
        height: parent.height
        width: active ? 80 : 0

        sourceComponent: HomeTabs {
            logic: page.logic
            vertical: true
        }
    }
    Loader {
        id: bar
        active: !page.isWide && !page.logic.drawer
        anchors.bottom: parent.bottom
        height: active ? 60 : 0
        width: parent.width

        sourceComponent: HomeTabs {
            logic: page.logic
        }

        Component.onCompleted: Toast.keepClearOf(bar)
    }
    Loader {
        active: page.logic.drawer
        anchors.fill: parent

        sourceComponent: HomeDrawer {
            logic: page.logic
        }
    }
    // Takes files over every page.
    DropArea {
        anchors.fill: parent
        parent: page.Window.contentItem ?? page

        onDropped: drop => {
            if (drop.hasUrls)
                page.logic.importFiles(drop.urls);
        }
        // Links are dragged, too, also within a web page.
        onEntered: drag => drag.accepted = drag.urls.some(url => String(url).startsWith("file:"))

        Loader {
            anchors.fill: parent
            source: parent.containsDrag ? "DropHint.qml" : ""
        }
    }
}
