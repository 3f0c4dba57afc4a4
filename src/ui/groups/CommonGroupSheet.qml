// Groups in a sheet; see common_group_logic.h.
import QtQuick
import Reader.Ui

SheetPage {
    id: sheet

    required property CommonGroupLogic logic

    Accessible.name: Trans.tr("source_selectGroup")

    titleView: [
        GroupFilter {
            anchors.verticalCenter: parent?.verticalCenter
            logic: sheet.logic
            width: parent?.width ?? 0
        }
    ]

    AppText {
        id: tip
        color: Theme.onSurfaceVariant
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("source_groupTips")
        width: parent.width
        wrapMode: Text.Wrap
    }
    GroupTiles {
        anchors.bottom: bar.top
        anchors.top: tip.bottom
        focus: true
        logic: sheet.logic
        width: parent.width
    }
    BottomNavigationPanel {
        id: bar
        anchors.bottom: parent.bottom

        ActionButtons {
            actions: sheet.logic.actions
        }
    }
}
