// How sources are searched.
import QtQuick
import Reader.Ui

PageFrame {
    title: Trans.tr("mine_main_network")

    CollectionView {
        anchors.fill: parent
        focus: true
        itemHeight: 60

        CollectionSection {
            title: Trans.tr("pref_system_personalise_basis")

            // Another device may have stored more.
            PrefStepper {
                label: "mine_network_concurrency"
                max: 16
                pref: "concurrency"
                tips: "mine_network_concurrencyTips"
            }
            PrefStepper {
                label: "mine_network_pauseCount"
                pref: "pauseCount"
                tips: "mine_network_pauseCountTips"
            }
            PrefStepper {
                label: "mine_network_searchCacheDay"
                pref: "searchCacheDay"
                tips: "mine_network_searchCacheDayTips"
            }
            PrefSwitch {
                label: "mine_network_disableToast"
                pref: "disableToast"
            }
        }
    }
}
