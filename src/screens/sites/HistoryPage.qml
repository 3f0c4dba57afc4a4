// The web pages that were visited.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property HistoryLogic logic

    function loadWhenNear() {
        // The view may still be growing to the list's height.
        if (list.view.contentY + 2 * list.height > list.view.originY + list.view.contentHeight)
            logic.loadMore();
    }

    focus: true
    title: Trans.tr("mine_main_history")

    actions: AppButton {
        enabled: list.count > 0
        text: Trans.tr("common_clean")

        onClicked: Navigator.openSheet("Ui/ClearSheet.qml", {
                "title": Trans.tr("mine_history_clean")
            }, range => {
                if (range !== undefined)
                    page.logic.clear(range);
            })
    }

    DatedList {
        id: list
        anchors.fill: parent
        focus: true
        model: page.logic.sites
        periods: page.logic.periods
        tabbed: true
        titled: true

        delegate: SiteRow {
            id: row

            required property bool starred

            actions: [{
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(row.siteId)
                }]
            width: ListView.view.width

            trailing: [
                IconButton {
                    color: "#ffc107"
                    filled: row.starred
                    iconSize: 20
                    label: Trans.tr("mine_main_favorite")
                    symbol: "star"

                    onClicked: page.logic.toggleFavorite(row.siteId)
                },
                Icon {
                    anchors.verticalCenter: parent?.verticalCenter
                    color: Theme.onSurfaceVariant
                    name: "chevron_right"
                    size: Theme.menuIconSize
                }
            ]

            onDismissed: page.logic.remove(siteId)
            onTap: page.logic.open(siteId)
        }

        onClearPeriod: key => page.logic.clearDay(key)
    }
    Connections {
        function onContentYChanged() {
            page.loadWhenNear();
        }

        target: list.view
    }
    Connections {
        // The first visits may not fill the window.
        function onLoaded() {
            Qt.callLater(page.loadWhenNear);
        }

        target: page.logic
    }
    RefreshView {
        area: list.view

        onRefresh: page.logic.reload.now()
    }
    EmptyWidget {
        anchors.fill: list
        icon: "manage_search"
        load: page.logic.reload
        visible: list.count === 0
    }
}
