// A row of tabs above what they show, with a line below the one in view:
//   TabRow { titles: logic.groups; currentIndex: logic.group; onTap: index => logic.showGroup(index) }
import QtQuick
import Reader.Ui

AutoScrollRow {
    id: tabs

    property int currentIndex: 0
    // The texts.
    property var titles: []

    // The user chose a tab.
    signal tap(int index)

    Accessible.role: Accessible.PageTabList
    implicitHeight: visible ? 40 : 0
    visible: titles.length > 0

    onCurrentIndexChanged: Qt.callLater(scrollTo, currentIndex)

    Repeater {
        // Not the texts themselves: the tabs stay when these change.
        model: tabs.titles.length

        PressArea {
            id: tab

            readonly property bool current: index === tabs.currentIndex
            required property int index

            Accessible.name: text
            Accessible.selected: current
            height: tabs.height
            horizontalPadding: 8
            // As wide as when it is chosen, so that the others stay where they are.
            implicitWidth: Math.min(160, Math.ceil(bold.advanceWidth) + 1) + 2 * horizontalPadding
            role: Accessible.PageTab
            text: tabs.titles[index] ?? ""

            background: Item {
                StateLayer {
                    anchors.bottomMargin: 6
                    anchors.topMargin: 6
                    control: tab
                    radius: Theme.radius
                }
                Rectangle {
                    anchors.bottom: parent.bottom
                    anchors.bottomMargin: 3
                    anchors.horizontalCenter: parent.horizontalCenter
                    color: Theme.primary
                    height: 3
                    radius: 1.5
                    width: tab.current ? 20 : 0

                    Behavior on width  {
                        NumberAnimation {
                            duration: 150
                        }
                    }
                }
            }
            contentItem: AppText {
                color: tab.current ? Theme.primary : Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.weight: tab.current ? Font.Bold : Font.Normal
                horizontalAlignment: Text.AlignHCenter
                text: tab.text
                verticalAlignment: Text.AlignVCenter
            }

            onClicked: tabs.tap(index)

            TextMetrics {
                id: bold
                font.family: Theme.fontFamily
                font.pixelSize: 14
                font.weight: Font.Bold
                text: tab.text
            }
        }
    }
}
