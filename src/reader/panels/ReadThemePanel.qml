// All themes, to choose one; in the edit mode, to pin, edit and delete them.
import QtQuick
import Reader.Ui

BottomPanel {
    id: panel

    readonly property bool editing: logic.themeEditor.editsList

    title: Trans.tr("theme_more_title")

    actions: [
        IconButton {
            color: Theme.primary
            label: Trans.tr("common_add")
            symbol: "add_circle"

            onClicked: panel.logic.theme.addTheme()
        },
        IconButton {
            color: Theme.primary
            filled: panel.editing
            label: Trans.tr("common_edit")
            symbol: panel.editing ? "note" : "edit_note"

            onClicked: panel.logic.themeEditor.editsList = !panel.editing
        }
    ]

    ScrollArea {
        ThemeGroup {
            themes: panel.logic.theme.tiles.filter(tile => tile.pinned)
            title: Trans.tr("theme_more_common")

            actions: ExclusiveBox {
                logic: panel.logic
            }
        }
        ThemeGroup {
            themes: panel.logic.theme.tiles.filter(tile => !tile.pinned)
            title: Trans.tr("theme_more_other")
            visible: themes.length > 0
        }
        Item {
            height: 8
            width: 1
        }
    }

    component ThemeGroup: Column {
        id: group

        property alias actions: header.actions
        required property var themes
        property alias title: header.title

        width: parent?.width ?? 0

        SectionHeader {
            id: header
            width: parent.width
        }
        Grid {
            id: grid

            readonly property real side: (width - 32 - (columns - 1) * spacing) / columns

            columns: Math.max(1, Math.floor(Window.width * 4 / 360))
            padding: 16
            spacing: 16
            topPadding: 8
            width: parent.width

            // By number: a tile keeps the focus while its theme changes.
            Repeater {
                model: group.themes.length

                ThemeTile {
                    id: tile

                    required property int index

                    fontSize: 12
                    height: width
                    look: group.themes[index] ?? ({})
                    width: grid.side

                    onClicked: {
                        if (panel.editing)
                            panel.logic.theme.togglePinTheme(look.id);
                        else
                            panel.logic.theme.changeTheme(look.id);
                    }

                    // On a ground of its own: tiles have any colour.
                    Rectangle {
                        anchors.margins: 4
                        anchors.right: parent.right
                        anchors.top: parent.top
                        color: Theme.onError
                        height: 18
                        radius: 9
                        visible: tile.chosen && !panel.editing
                        width: 18

                        Icon {
                            anchors.centerIn: parent
                            color: Theme.error
                            filled: true
                            name: "check_circle"
                            size: 18
                        }
                    }
                    TileButton {
                        label: Trans.tr("common_delete")
                        symbol: "close"
                        visible: panel.editing && !tile.look.preset

                        onClicked: panel.logic.theme.removeTheme(tile.look.id)
                    }
                    TileButton {
                        anchors.right: parent.right
                        label: Trans.tr(tile.look.pinned ? "common_unpin" : "theme_common_pin")
                        symbol: tile.look.pinned ? "remove" : "add"

                        onClicked: panel.logic.theme.togglePinTheme(tile.look.id)
                    }
                    TileButton {
                        anchors.bottom: parent.bottom
                        anchors.right: parent.right
                        label: Trans.tr("common_edit")
                        symbol: "edit"

                        onClicked: panel.logic.theme.editTheme(tile.look.id)
                    }
                }
            }
        }
    }
    component TileButton: IconButton {
        color: parent?.foreground ?? Theme.primary
        iconSize: 16
        padding: 6
        visible: panel.editing
    }
}
