// A row of texts that switch between views, which aren't moved by swiping:
//   PlainTabs { id: tabs; titles: […] }  StackLayout { currentIndex: tabs.currentIndex; … }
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
    centred: true
    implicitHeight: 24

    onCurrentIndexChanged: scrollTo(currentIndex)

    Repeater {
        model: tabs.titles

        PressArea {
            id: tab

            readonly property bool current: index === tabs.currentIndex
            required property int index
            required property string modelData

            Accessible.name: modelData
            Accessible.selected: current
            height: tabs.height
            horizontalPadding: 6
            role: Accessible.PageTab
            // As wide as it is when it is chosen, so that the others stay where they are.
            width: bold.width + 2 * horizontalPadding

            contentItem: AppText {
                color: tab.current ? Theme.primary : Theme.onSurfaceVariant
                font.pixelSize: tab.current ? 14 : 12
                font.underline: tab.visualFocus
                font.weight: tab.current ? Font.Bold : Font.Normal
                horizontalAlignment: Text.AlignHCenter
                text: tab.modelData
                verticalAlignment: Text.AlignVCenter
            }

            onClicked: {
                tabs.currentIndex = index;
                tabs.tap(index);
            }

            TextMetrics {
                id: bold
                font.family: Theme.fontFamily
                font.pixelSize: 14
                font.weight: Font.Bold
                text: tab.modelData
            }
        }
    }
}
