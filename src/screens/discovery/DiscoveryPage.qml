// What a source offers to discover, a tab for each of its categories.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property DiscoveryLogic logic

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
    }

    TabRow {
        id: tabs
        currentIndex: page.logic.tab
        titles: page.logic.children.map(child => child.title)
        width: parent.width - 16
        x: 8

        onTap: index => page.logic.tab = index
    }
    FocusScope {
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
            icon: "explore"
            load: page.logic.reload
            title: Trans.tr("empty_title_discovery")

            EmptyButton {
                preset: "source"
            }
        }
    }
}
