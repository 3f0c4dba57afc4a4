// One tab of the program: a symbol over its name.
import QtQuick
import Reader.Ui

PressArea {
    id: tab

    property string symbol

    Accessible.name: text
    Accessible.selected: chosen
    role: Accessible.PageTab

    contentItem: Item {
        Rectangle {
            id: pill
            anchors.horizontalCenter: parent.horizontalCenter
            color: tab.chosen ? Theme.secondaryContainer : "transparent"
            height: 30
            radius: 15
            width: 56
            y: (parent.height - height - label.height - 3) / 2

            Behavior on color  {
                ColorAnimation {
                    duration: 150
                }
            }

            StateLayer {
                control: tab
            }
            Icon {
                anchors.centerIn: parent
                color: tab.chosen ? Theme.onSecondaryContainer : Theme.onSurfaceVariant
                filled: tab.chosen
                name: tab.symbol
                size: 22
            }
        }
        AppText {
            id: label
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.top: pill.bottom
            anchors.topMargin: 3
            color: tab.chosen ? Theme.onSurface : Theme.onSurfaceVariant
            elide: Text.ElideRight
            font.pixelSize: 11
            font.weight: tab.chosen ? Font.Bold : Font.Normal
            text: tab.text
            width: Math.min(implicitWidth, parent.width - 4)
        }
    }
}
