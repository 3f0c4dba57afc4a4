// A group of the shelf: its picture or its first books, with name and count below.
import QtQuick
import Reader.Ui

PressArea {
    id: tile

    property real coverHeight: Math.round(width / 0.66)
    required property var group
    // The one that the shelf shows.
    property bool isShelfGroup: false

    signal rename(var group, string name)
    signal tap(var group)

    Accessible.description: face.count
    Accessible.name: face.name
    chosen: isShelfGroup
    implicitHeight: coverHeight + 46
    implicitWidth: 100

    contentItem: Item {
        Item {
            id: cover
            height: tile.coverHeight
            width: parent.width

            FileImage {
                anchors.fill: parent
                file: face.cover
                radius: 5
                visible: face.cover !== ""
            }
            Rectangle {
                anchors.fill: parent
                color: Qt.alpha(Theme.secondaryContainer, 0.5)
                radius: 5
                visible: face.cover === ""

                Grid {
                    id: collage

                    readonly property real cellHeight: Math.max(0, (cover.height - 12) / 2)
                    readonly property real cellWidth: Math.max(0, (cover.width - 12) / 2)

                    columns: 2
                    spacing: 4
                    x: 4
                    y: 4

                    Repeater {
                        // Their number: those that are there show others when the group has changed.
                        model: face.cover === "" ? face.books.length : 0

                        CoverWidget {
                            required property int index

                            book: face.books[index]
                            height: collage.cellHeight
                            radius: 2
                            width: collage.cellWidth
                        }
                    }
                }
            }
            StateLayer {
                control: tile
                radius: 5
            }
            // Shows something; pressing it does nothing.
            ImageButton {
                anchors.bottom: parent.bottom
                anchors.left: parent.left
                anchors.margins: 4
                filled: true
                focusPolicy: Qt.NoFocus
                label: Trans.tr("group_defaulted")
                symbol: "check_circle"
                visible: tile.isShelfGroup
            }
            ImageButton {
                anchors.bottom: parent.bottom
                anchors.margins: 4
                anchors.right: parent.right
                label: Trans.tr("common_moreMenu")
                symbol: "more_horiz"

                onClicked: face.openPanel()
            }
        }
        Loader {
            id: nameField
            active: face.editing
            anchors.top: cover.bottom
            anchors.topMargin: 2
            width: parent.width

            sourceComponent: RTextField {
                clearIconSize: 16
                focus: true
                fontSize: 12
                height: 17
                hint: ""
                radius: 2
                text: face.name

                Component.onCompleted: forceActiveFocus()
                Keys.onEscapePressed: face.editing = false
                // Whoever goes on elsewhere has typed the name.
                onEnded: {
                    if (face.editing)
                        submitted(text);
                }
                onSubmitted: text => tile.rename(tile.group, text)
            }
        }
        AppText {
            id: name
            anchors.top: cover.bottom
            anchors.topMargin: 2
            elide: Text.ElideRight
            font.pixelSize: 12
            height: 17
            text: face.name
            verticalAlignment: Text.AlignVCenter
            visible: !face.editing
            width: parent.width
        }
        AppText {
            anchors.top: name.bottom
            color: Theme.onSurfaceVariant
            elide: Text.ElideRight
            font.pixelSize: 11
            height: 14
            text: face.count
            verticalAlignment: Text.AlignVCenter
            width: parent.width
        }
    }

    onClicked: {
        if (face.editing) {
            Qt.inputMethod.commit();
            rename(group, nameField.item.text);
        } else
            tap(group);
    }
    onPressAndHold: face.editing = false

    GroupFace {
        id: face
        group: tile.group
    }
}
