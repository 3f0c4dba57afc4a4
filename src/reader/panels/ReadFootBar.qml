// The bar at the bottom of the reader's menu, below the panel that is open.
import QtQuick
import Reader.Ui
import Reader.Reading

Column {
    id: bar

    required property Reader3rdLogic logic

    // The open one again leads back to the menu.
    function toggle(panel) {
        logic.panel.show(logic.panel.shown === panel ? ReadPanel.Menu : panel);
    }

    Item {
        // The height of the higher one of two bars that change places. Bound to the height itself, newer Qts ask once more while
        // the item goes, when it has no children any more.
        readonly property real highest: Math.max(...Array.from(children, slot => slot.visible ? slot.height : 0))

        height: highest
        width: parent.width

        Repeater {
            model: bar.logic.panel.table.filter(row => row.way === "menu")

            PanelSlot {
                logic: bar.logic
            }
        }
    }
    Item {
        height: 56
        width: parent.width

        MouseArea {
            anchors.fill: parent
            hoverEnabled: true

            onWheel: wheel => wheel.accepted = true

            Rectangle {
                anchors.fill: parent
                color: Theme.secondaryContainer
            }
        }
        Row {
            id: buttons

            readonly property int count: visibleChildren.length

            anchors.fill: parent

            BarButton {
                symbol: "format_list_bulleted"
                text: Trans.tr("read_chapters")

                onClicked: bar.toggle(ReadPanel.Toc)
            }
            BarButton {
                symbol: "lightbulb"
                text: Trans.tr("pref_system_brightness")

                onClicked: bar.toggle(ReadPanel.Light)
            }
            BarButton {
                symbol: bar.logic.theme.dark ? "light_mode" : "bedtime"
                text: Trans.tr(bar.logic.theme.dark ? "mine_setting_light" : "mine_setting_dark")

                onClicked: bar.logic.action.toggleDarkMode()
            }
            BarButton {
                symbol: "settings"
                text: Trans.tr("read_setting")

                onClicked: bar.toggle(ReadPanel.Layout)
            }
        }
    }

    component BarButton: PressArea {
        id: button

        property string symbol

        Accessible.name: text
        height: parent.height
        width: parent.width / Math.max(1, buttons.count)

        background: Item {
            StateLayer {
                anchors.centerIn: parent
                anchors.fill: null
                control: button
                height: parent.height
                radius: Theme.radius
                width: Math.min(parent.width, 96)
            }
        }
        contentItem: Item {
            Column {
                anchors.centerIn: parent
                spacing: 4

                AppText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    color: Theme.primary
                    font.pixelSize: 12
                    text: button.text
                }
                Icon {
                    anchors.horizontalCenter: parent.horizontalCenter
                    color: Theme.primary
                    name: button.symbol
                }
            }
        }
    }
}
