// The user's feeds: searched, filtered, switched on and off, opened and thrown out.
import QtQuick
import Reader.Screens
import Reader.Ui

SourceListPage {
    id: page

    required property RssSourceLogic logic

    emptyIcon: "rss_feed"
    emptyTitle: Trans.tr("empty_title_rss")
    searchHint: "[" + Trans.tr("mine_main_rssSource") + "] " + Trans.tr("source_hint")
    service: logic.service

    delegate: SourceCell {
        id: cell
        editor: page.editor

        more: PopoverButton {
            label: Trans.tr("common_moreMenu")
            padding: 6
            symbol: "more_vert"

            popover: ActionMenu {
                actions: page.service.actions(cell.url)
            }
        }

        onOpened: page.service.toggle(url, !sourceEnabled)
        onSwitched: value => page.service.toggle(url, value)
    }
    emptyButtons: EmptyButton {
        preset: "rss"
    }
}
