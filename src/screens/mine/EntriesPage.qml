// All pages for settings, resources and what was done, in groups.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    readonly property var counts: logic.counts.numbers
    // Stands at the top when the page opens.
    readonly property Item first: [settings, footprints, resources, others][logic.group - 1] ?? settings
    required property EntriesLogic logic
    property real place: 0

    // Unless the user has scrolled.
    function showFirst() {
        if (area.contentY === place)
            area.contentY = place = first.y > 0 ? first.y + area.spacing : 0;
    }

    title: Trans.tr("mine_main_more")

    // The group comes to its place after those above it have theirs.
    Connections {
        function onYChanged() {
            Qt.callLater(page.showFirst);
        }

        target: page.first
    }
    ScrollArea {
        id: area
        anchors.fill: parent
        focus: true
        padding: 16
        spacing: 8

        EntryGroup {
            id: settings
            title: Trans.tr("mine_main_settings")

            EntryLink {
                label: "mine_main_system"
                route: "/mine/system_setting"
                symbol: "settings"
            }
            EntryLink {
                label: "mine_main_read"
                route: "/mine/read_setting"
                symbol: "menu_book"
            }
            EntryLink {
                label: "mine_main_network"
                route: "/mine/search_setting"
                symbol: "network_check"
            }
            EntryLink {
                label: "mine_main_language"
                route: "/mine/language"
                symbol: "language"
            }
        }
        EntryGroup {
            id: footprints
            counts: page.counts
            title: Trans.tr("mine_main_footprints")

            EntryLink {
                label: "shelf_readHistory"
                route: "/mine/read_history"
                symbol: "history"
            }
            EntryLink {
                label: "mine_main_history"
                route: "/mine/history"
                symbol: "manage_search"
            }
            EntryLink {
                label: "mine_main_download"
                route: "/mine/download"
                symbol: "download"
            }
            EntryLink {
                label: "mine_main_cacheBook"
                route: "/mine/cacheBook"
                symbol: "download_for_offline"
            }
        }
        EntryGroup {
            id: resources
            counts: page.counts
            title: Trans.tr("mine_main_resource")

            EntryLink {
                label: "home_source"
                route: "/source"
                symbol: "library_books"
            }
            EntryLink {
                label: "tts_title"
                route: "/speech/voice"
                symbol: "record_voice_over"
                valueNote: "(" + Trans.tr("tts_provider_api_http") + ")"
            }
            EntryLink {
                label: "mine_main_rssSource"
                route: "/mine/rssSource"
                symbol: "rss_feed"
            }
            EntryLink {
                label: "mine_main_replaceRule"
                route: "/mine/replaceRule"
                symbol: "cleaning_services"
            }
            EntryLink {
                label: "mine_main_txtTocRule"
                route: "/mine/txtTocRule"
                symbol: "toc"
            }
            EntryLink {
                label: "mine_main_engine"
                route: "/mine/engine"
                symbol: "travel_explore"
            }
            EntryLink {
                label: "mine_main_favorite"
                route: "/mine/favorite"
                symbol: "bookmark"
            }
        }
        EntryGroup {
            id: others
            title: Trans.tr("mine_main_other")

            EntryLink {
                label: "mine_storage_title"
                route: "/mine/storage"
                symbol: "storage"
            }
            EntryLink {
                label: "backup_title"
                route: "/mine/backup"
                symbol: "cloud_sync"
            }
            EntryButton {
                symbol: "help"
                text: Trans.tr("mine_question")

                onClicked: page.logic.openQuestions()
            }
            EntryLink {
                label: "mine_service_notice"
                route: "/mine/notice"
                symbol: "notifications"
            }
        }
        Item {
            height: Math.max(240, area.height - (y - page.first.y) - area.padding - area.spacing)
            width: 1
        }
    }
}
