// The groups of the shelf in a sheet.
import QtQuick
import Reader.Ui

FocusScope {
    id: sheet

    // The groups can be put in another order.
    property bool arranging: false
    required property var logic

    Accessible.name: Trans.tr("group_manage")
    Accessible.role: Accessible.Dialog
    focus: true
    implicitHeight: 0.8 * (Window.height ?? 0)
    implicitWidth: 720

    SheetGround {
        anchors.fill: parent
    }
    PageFrame {
        anchors.fill: parent
        anchors.topMargin: 4
        color: "transparent"
        focus: true
        hasBack: false
        title: Trans.tr(sheet.logic.hidden ? "group_hidden" : "group_label")

        actions: [
            IconButton {
                label: Trans.tr("group_add")
                symbol: "add"

                onClicked: Navigator.openDialog("Ui/InputDialog.qml", {
                        "title": Trans.tr("group_add"),
                        "hint": Trans.tr("group_hint")
                    }, name => {
                        if (name)
                            sheet.logic.add(name);
                    })
            },
            IconButton {
                color: sheet.arranging ? Theme.primary : Theme.onSurfaceVariant
                label: Trans.tr("group_move")
                symbol: "swap_horiz"
                visible: sheet.logic.groups.length > 2

                onClicked: sheet.arranging = !sheet.arranging
            },
            IconButton {
                label: Trans.tr(sheet.logic.hidden ? "group_showNormal" : "group_showHidden")
                symbol: sheet.logic.hidden ? "visibility" : "visibility_off"

                onClicked: sheet.logic.hidden = !sheet.logic.hidden
            },
            IconButton {
                label: Trans.tr("common_close")
                symbol: "close"

                onClicked: sheet.Route.close()
            }
        ]

        AdaptiveGrid {
            id: grid
            anchors.fill: parent
            coverLabelHeight: 34
            focus: true
            fullWidth: width
            model: sheet.logic.groups.length
            padding: 16
            phoneColumns: 3

            delegate: BookGroupTile {
                id: tile

                required property int index
                readonly property bool isOwn: sheet.logic.idOf(group) > 0

                group: sheet.logic.groups[index]
                isShelfGroup: sheet.logic.idOf(group) === sheet.logic.shelfGroup

                Keys.onMenuPressed: sheet.logic.openPanel(group)
                onRename: (group, name) => sheet.logic.rename(group, name)
                onTap: group => sheet.Route.close(group)

                RightClick {
                    onClicked: sheet.logic.openPanel(tile.group)
                }
                Row {
                    anchors.horizontalCenter: parent.horizontalCenter
                    spacing: 8
                    visible: sheet.arranging && tile.isOwn
                    y: 8

                    Repeater {
                        model: [-1, 1]

                        IconButton {
                            required property int modelData

                            color: Theme.onPrimary
                            fill: Theme.primary
                            iconSize: 18
                            label: Trans.tr("group_move") + (modelData < 0 ? " ←" : " →")
                            padding: 6
                            radius: 15
                            symbol: modelData < 0 ? "arrow_back" : "arrow_forward"

                            onClicked: sheet.logic.move(tile.index, tile.index + modelData)
                        }
                    }
                }
            }
        }
        EmptyWidget {
            anchors.fill: parent
            failure: sheet.logic.failure
            icon: "folder_off"
            title: Trans.tr("empty_message_common")
            visible: (sheet.logic.loaded || failure !== "") && sheet.logic.groups.length === 0

            onRetry: sheet.logic.reload()
        }
    }
}
