// Pulling a list down at its top asks for fresh contents, and so does F5. A ring turns until the owner says that they are
// there.
//   RefreshView { area: grid.view; running: logic.loading; onRefresh: logic.reload() }
import QtQuick
import Reader.Ui

Item {
    id: view

    required property Flickable area
    // How far it is pulled, 1 when letting go is enough.
    readonly property real pulled: Math.min(1, -area.verticalOvershoot / 72)
    property bool running: false

    signal refresh

    anchors.fill: parent
    clip: true

    Shortcut {
        autoRepeat: false
        enabled: view.visible && Route.top === true && !view.running
        sequence: "F5"

        onActivated: view.refresh()
    }
    Binding {
        property: "boundsBehavior"
        target: view.area
        value: Flickable.DragOverBounds
    }
    Connections {
        function onDraggingVerticallyChanged() {
            if (!view.area.draggingVertically && view.pulled === 1 && !view.running)
                view.refresh();
        }

        target: view.area
    }
    Rectangle {
        property real place: view.running ? 1 : Math.max(0, view.pulled)

        anchors.horizontalCenter: parent.horizontalCenter
        color: Theme.surfaceContainerHigh
        height: 40
        opacity: Math.min(1, place * 2)
        radius: 20
        visible: place > 0
        width: 40
        y: -height + place * (height + 16)

        Behavior on place  {
            enabled: !view.area.draggingVertically

            NumberAnimation {
                duration: 200
                easing.type: Easing.OutCubic
            }
        }

        ProgressRing {
            anchors.centerIn: parent
            implicitWidth: 22
            progress: view.running ? -1 : view.pulled
        }
    }
}
