// The groups of a CommonGroupLogic as tiles, which can be renamed and added where one of them is picked.
import QtQuick
import Reader.Ui

FocusScope {
    id: view

    required property CommonGroupLogic logic

    Component.onCompleted: logic.reload.now()

    Connections {
        function onAdding() {
            addTile.editing = true;
            area.contentY = Math.max(0, area.contentHeight - area.height);
        }

        target: view.logic
    }
    ScrollArea {
        id: area
        anchors.fill: parent
        padding: 16

        Flow {
            spacing: 16
            width: parent.width

            Repeater {
                model: view.logic.groups

                GroupTile {
                    required property int index
                    required property string name

                    editable: view.logic.picks && name !== ""
                    label: name || Trans.tr("source_ungrouped")
                    value: name

                    onClicked: view.logic.tap(index)
                    onRenamed: text => view.logic.rename(name, text)
                }
            }
            GroupTile {
                id: addTile
                Accessible.name: Trans.tr("common_add")
                editable: true
                label: "+"
                selected: false
                visible: view.logic.picks

                onClicked: editing = true
                onRenamed: text => view.logic.add(text)
            }
        }
    }
    EmptyWidget {
        anchors.fill: parent
        load: view.logic.reload
        visible: view.logic.reload.pending || failed
    }

    component GroupTile: PressArea {
        id: tile

        property bool editable: false
        property bool editing: false
        property string label
        required property bool selected
        // What the field begins with.
        property string value

        signal renamed(string text)

        Accessible.name: label
        chosen: selected
        horizontalPadding: 12
        implicitHeight: 32
        implicitWidth: Math.min(parent?.width ?? 0, Math.max(40, implicitContentWidth + 24))
        role: view.logic.picks ? Accessible.Button : Accessible.CheckBox

        background: Rectangle {
            color: Qt.alpha(Theme.primaryContainer, tile.selected ? 1 : 0.2)
            radius: 5

            StateLayer {
                control: tile
            }
        }
        contentItem: Item {
            implicitWidth: tile.editing ? field.item?.textWidth + 40 : text.implicitWidth

            AppText {
                id: text
                anchors.verticalCenter: parent.verticalCenter
                color: tile.selected ? Theme.onPrimaryContainer : Theme.onSurface
                elide: Text.ElideRight
                horizontalAlignment: Text.AlignHCenter
                text: tile.label
                visible: !tile.editing
                width: parent.width
            }
            Loader {
                id: field
                active: tile.editing
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width

                sourceComponent: RTextField {
                    id: editor

                    readonly property real textWidth: measure.advanceWidth

                    clearIconSize: 16
                    color: "transparent"
                    fontSize: 14
                    hint: ""
                    implicitHeight: 20
                    radius: 2
                    text: tile.value

                    Component.onCompleted: {
                        selectAll();
                        forceActiveFocus(Qt.OtherFocusReason);
                    }
                    Keys.onEscapePressed: tile.editing = false
                    // Whoever goes on elsewhere has typed the name.
                    onEnded: {
                        if (tile.editing && text.trim() !== "")
                            submitted(text);
                        else
                            tile.editing = false;
                    }
                    onSubmitted: text => {
                        tile.editing = false;
                        tile.renamed(text);
                    }

                    TextMetrics {
                        id: measure
                        font.family: Theme.fontFamily
                        font.pixelSize: 14
                        text: editor.text
                    }
                }
            }
        }

        Keys.onMenuPressed: editing = editable
        onPressAndHold: editing = editable

        RightClick {
            enabled: tile.editable && !tile.editing

            onClicked: tile.editing = true
        }
    }
}
