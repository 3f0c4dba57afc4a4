// The web search engines. A tap chooses the one that searches use.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property EngineLogic logic

    Accessible.name: Trans.tr("mine_main_engine")
    focus: true

    actions: [
        IconButton {
            label: Trans.tr("semantic_reset")
            symbol: "refresh"

            onClicked: page.logic.askForReset()
        },
        IconButton {
            label: Trans.tr("semantic_add")
            symbol: "add"

            onClicked: page.logic.add()
        }
    ]
    titleView: Column {
        anchors.verticalCenter: parent?.verticalCenter
        width: parent?.width ?? 0

        AppText {
            Accessible.role: Accessible.Heading
            font.pixelSize: 18
            text: Trans.tr("mine_main_engine")
        }
        AppText {
            color: Theme.onSurfaceVariant
            elide: Text.ElideRight
            font.pixelSize: 11
            text: Trans.tr("mine_engine_tips")
            width: parent.width
        }
    }

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        focus: true
        itemHeight: 54
        model: page.logic.engines
        padding: 16
        reuseItems: true
        width: parent.width

        delegate: SiteRow {
            id: row

            readonly property bool chosen: Prefs.defaultEngine === siteId

            actions: [{
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(row.siteId)
                }, {
                    "label": "common_edit",
                    "symbol": "edit",
                    "run": () => page.logic.edit(row.siteId)
                }]
            atStart: true

            trailing: TagWidget {
                anchors.verticalCenter: parent?.verticalCenter
                text: Trans.tr("mine_engine_default")
                visible: row.chosen
            }

            onDismissed: page.logic.remove(siteId)
            onTap: page.logic.setDefault(siteId)
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "travel_explore"
        load: page.logic.reload
        visible: grid.count === 0

        EmptyButton {
            kind: "outlined"
            text: Trans.tr("mine_engine_reset")

            onClicked: page.logic.reset()
        }
        EmptyButton {
            text: Trans.tr("mine_engine_add")

            onClicked: page.logic.add()
        }
    }
}
