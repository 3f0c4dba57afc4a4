// The user's favourite sites.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property FavoriteLogic logic

    focus: true
    title: Trans.tr("mine_main_favorite")

    actions: IconButton {
        label: Trans.tr("semantic_add")
        symbol: "add"

        onClicked: page.logic.add()
    }

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        focus: true
        itemHeight: 54
        model: page.logic.sites
        padding: 16
        reuseItems: true

        delegate: SiteRow {
            id: row

            required property bool pinned

            actions: [{
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(row.siteId)
                }, {
                    "label": "common_edit",
                    "symbol": "edit",
                    "run": () => page.logic.edit(row.siteId)
                }, {
                    "label": pinned ? "common_unpin" : "common_pin",
                    "symbol": pinned ? "vertical_align_bottom" : "vertical_align_top",
                    "run": () => page.logic.toggleTop(row.siteId)
                }]
            atStart: true

            trailing: Icon {
                anchors.verticalCenter: parent?.verticalCenter
                color: Theme.onSurfaceVariant
                name: row.pinned ? "keep" : "chevron_right"
                size: Theme.menuIconSize
            }

            onDismissed: page.logic.remove(siteId)
            onTap: page.logic.open(siteId)
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "bookmark"
        load: page.logic.reload
        visible: grid.count === 0

        EmptyButton {
            text: Trans.tr("mine_fav_add")

            onClicked: page.logic.add()
        }
    }
}
