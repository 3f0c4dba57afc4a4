// The icons of the program to choose from.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property AppIconLogic logic

    title: Trans.tr("mine_setting_appIcon")

    AdaptiveGrid {
        anchors.fill: parent
        focus: true
        itemHeight: itemWidth
        model: page.logic.names
        padding: 16
        phoneColumns: 4

        delegate: PressArea {
            id: tile

            required property int index
            required property string modelData

            Accessible.name: Trans.tr("mine_setting_appIcon") + " " + (index + 1)
            chosen: modelData === page.logic.iconName
            role: Accessible.RadioButton

            contentItem: Item {
                Image {
                    anchors.centerIn: parent
                    asynchronous: true
                    height: 60
                    source: "image://appIcon/" + tile.modelData
                    sourceSize: Qt.size(60 * Screen.devicePixelRatio, 60 * Screen.devicePixelRatio)
                    width: 60

                    StateLayer {
                        control: tile
                        radius: 13
                    }
                    Icon {
                        anchors.bottom: parent.bottom
                        anchors.right: parent.right
                        color: Theme.error
                        filled: true
                        name: "check_circle"
                        size: 18
                        visible: tile.chosen
                    }
                }
            }

            onClicked: page.logic.setIconName(modelData)
        }
    }
}
