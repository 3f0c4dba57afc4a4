// What a source offers to discover, a tab for each of its categories.
import QtQuick
import Reader.Ui

PageFrame {
    id: page

    required property var logic

    title: logic.source || Trans.tr("home_discovery")

    actions: [
        IconButton {
            label: Trans.tr("common_search")
            symbol: "search"

            onClicked: Navigator.open("/search")
        },
        IconButton {
            label: Trans.tr("discovery_tips")
            symbol: "swap_horiz"

            onClicked: page.logic.chooseSource()
        }
    ]
    leading: DrawerButton {
        visible: Prefs.drawer && !page.hasBack

        onClicked: page.logic.openDrawer()
    }

    AutoScrollRow {
        id: tabs

        readonly property int current: page.logic.tab

        Accessible.role: Accessible.PageTabList
        height: visible ? 40 : 0
        visible: page.logic.children.length > 0
        width: parent.width - 16
        x: 8

        onCurrentChanged: Qt.callLater(scrollTo, current)

        Repeater {
            model: page.logic.children

            GroupTab {
                required property int index
                required property var modelData

                chosen: index === page.logic.tab
                height: tabs.height
                text: modelData.title

                onClicked: page.logic.tab = index
            }
        }
    }
    FocusScope {
        id: pages
        anchors.bottom: parent.bottom
        anchors.top: tabs.bottom
        focus: true
        width: parent.width

        Repeater {
            model: page.logic.children

            // Made when it is first seen, and kept.
            KeepAliveWrapper {
                id: tab

                required property int index
                required property var modelData

                anchors.fill: parent
                focus: visible
                visible: index === page.logic.tab

                DiscoveryBooks {
                    logic: tab.modelData
                }
            }
        }
    }
    Loader {
        active: page.logic.children.length === 0
        anchors.fill: parent

        sourceComponent: EmptyWidget {
            failure: page.logic.failure
            icon: "explore"
            loading: page.logic.loading
            title: Trans.tr("empty_title_discovery")

            onRetry: page.logic.reload()

            EmptyButton {
                preset: "source"
            }
        }
    }
}
