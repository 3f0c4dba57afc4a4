// The groups of the shelf in a sheet.
import QtQuick
import Reader.Screens
import Reader.Ui

SheetPage {
    id: sheet

    // The groups can be put in another order.
    property bool arranging: false
    required property GroupLogic logic

    Accessible.name: Trans.tr("group_manage")
    title: Trans.tr(logic.hidden ? "group_hidden" : "group_label")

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
            visible: sheet.logic.groups.count > 2

            onClicked: sheet.arranging = !sheet.arranging
        },
        IconButton {
            label: Trans.tr(sheet.logic.hidden ? "group_showNormal" : "group_showHidden")
            symbol: sheet.logic.hidden ? "visibility" : "visibility_off"

            onClicked: sheet.logic.hidden = !sheet.logic.hidden
        }
    ]

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        coverLabelHeight: 34
        focus: true
        fullWidth: width
        gradual: true
        model: sheet.logic.groups
        padding: 16
        phoneColumns: Math.min(12, Prefs.shelfGridCount)

        delegate: BookGroupTile {
            id: tile

            required property int groupId
            required property int index

            isShelfGroup: groupId === sheet.logic.shelfGroup

            Keys.onMenuPressed: sheet.logic.openPanel(group)
            onRename: (group, name) => sheet.logic.rename(group, name)
            onTap: group => sheet.Route.close(group)

            RightClick {
                onClicked: sheet.logic.openPanel(tile.group)
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 8
                visible: sheet.arranging && tile.groupId > 0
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
        icon: "folder_off"
        load: sheet.logic.reload
        title: Trans.tr("empty_message_common")
        visible: grid.count === 0
    }
}
