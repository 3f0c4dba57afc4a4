// The name of a group, with a line below the one in view.
import QtQuick
import Reader.Ui

PressArea {
    id: tab

    property bool chosen: false

    Accessible.name: text
    Accessible.role: Accessible.PageTab
    Accessible.selected: chosen
    horizontalPadding: 8
    // As wide as when it is chosen, so that the others stay where they are.
    implicitWidth: Math.min(160, Math.ceil(bold.width) + 1) + 2 * horizontalPadding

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
            width: tab.chosen ? 20 : 0

            Behavior on width  {
                NumberAnimation {
                    duration: 150
                }
            }
        }
    }
    contentItem: AppText {
        color: tab.chosen ? Theme.primary : Theme.onSurfaceVariant
        elide: Text.ElideRight
        font.weight: tab.chosen ? Font.Bold : Font.Normal
        horizontalAlignment: Text.AlignHCenter
        text: tab.text
        verticalAlignment: Text.AlignVCenter
    }

    TextMetrics {
        id: bold
        font.family: Theme.fontFamily
        font.pixelSize: 14
        font.weight: Font.Bold
        text: tab.text
    }
}
