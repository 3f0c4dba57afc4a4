// A row that is pulled aside: first its buttons show, and past three quarters of its width it goes for good.
//   SwipeRow {
//       actions: [{label: "common_delete", symbol: "delete", danger: true, run: () => logic.remove(id)}]
//       onDismissed: logic.remove(id)
//       ListCell { … }
//   }
// The same actions are in the menu of a right click and of the menu key. Act by the record's key, never by its place: the list
// may change meanwhile. A row that is still in the list a while after it went comes back.
import QtQuick
import Reader.Ui

FocusScope {
    id: row

    property var actions: []
    // Where the buttons show: the row is pulled to the other side.
    property bool atStart: false
    // Of each button, as a part of the row's width.
    property real buttonWidth: 0.2
    default property alias content: holder.data
    readonly property bool opened: place !== 0 && !drag.active
    // How far the row is pulled, to the left below 0.
    property real place: 0
    readonly property real pulled: Math.abs(place)
    readonly property real room: Math.min(0.7, buttonWidth * actions.length) * width
    readonly property int side: atStart ? 1 : -1

    signal dismissed

    function close() {
        place = 0;
    }
    function openMenu() {
        Navigator.openPopover("Ui/ActionMenu.qml", row, {
                "actions": actions
            });
    }
    function settle() {
        if (pulled > 0.75 * width && Signals.hasListener(row, "dismissed")) {
            place = side * width;
            leaving.start();
            return;
        }
        place = pulled > room / 2 ? side * room : 0;
        // Only one row is open.
        for (const other of Array.from(parent?.children ?? [])) {
            if (other !== row && other.opened === true)
                other.close();
        }
    }

    clip: true
    implicitHeight: holder.children[0]?.implicitHeight ?? 0
    implicitWidth: holder.children[0]?.implicitWidth ?? 0

    Behavior on place  {
        enabled: !drag.active

        NumberAnimation {
            duration: 300
            easing.type: Easing.OutCubic
        }
    }

    GridView.onReused: close()
    Keys.onMenuPressed: openMenu()
    ListView.onReused: close()

    Timer {
        id: leaving
        interval: 300

        onTriggered: {
            row.dismissed();
            back.restart();
        }
    }
    Timer {
        id: back
        interval: 1000

        onTriggered: row.close()
    }
    Row {
        height: parent.height
        visible: row.place !== 0
        x: row.atStart ? 0 : parent.width - width

        Repeater {
            // Most rows are never pulled.
            model: row.place !== 0 ? row.actions : []

            PressArea {
                id: button

                readonly property color foreground: modelData.danger ? Theme.onError : Theme.onSecondaryContainer
                required property var modelData

                Accessible.name: Trans.tr(modelData.label)
                focusPolicy: Qt.NoFocus
                height: parent?.height ?? 0
                // The buttons grow with the row's way.
                width: Math.max(row.room, row.pulled) / row.actions.length

                background: Rectangle {
                    color: button.modelData.danger ? Theme.error : Theme.secondaryContainer
                    radius: Theme.radius

                    StateLayer {
                        color: button.foreground
                        control: button
                    }
                }
                contentItem: Item {
                    Column {
                        anchors.centerIn: parent
                        spacing: 2

                        Icon {
                            anchors.horizontalCenter: parent.horizontalCenter
                            color: button.foreground
                            name: button.modelData.symbol
                            size: 18
                        }
                        AppText {
                            color: button.foreground
                            font.pixelSize: 11
                            text: Trans.tr(button.modelData.label)
                        }
                    }
                }

                onClicked: {
                    const run = modelData.run;
                    row.close();
                    run();
                }
            }
        }
    }
    FocusScope {
        focus: true
        height: parent.height
        width: parent.width
        x: row.place

        FocusScope {
            id: holder
            anchors.fill: parent
            focus: true

            Binding {
                property: "focus"
                target: holder.children[0] ?? null
                value: true
            }
            Binding {
                property: "width"
                target: holder.children[0] ?? null
                value: holder.width
            }
            Binding {
                property: "height"
                target: holder.children[0] ?? null
                value: holder.height
            }
        }
        RightClick {
            onClicked: row.openMenu()
        }
        // While the buttons show, a press puts the row back.
        MouseArea {
            anchors.fill: parent
            visible: row.opened

            onClicked: row.close()
        }
    }
    DragHandler {
        id: drag

        property real start: 0

        target: null
        yAxis.enabled: false

        onActiveChanged: {
            if (active)
                start = row.place;
            else
                row.settle();
        }
        onTranslationChanged: {
            const place = start + translation.x;
            row.place = row.side > 0 ? Math.max(0, Math.min(place, row.width)) : Math.min(0, Math.max(place, -row.width));
        }
    }
}
