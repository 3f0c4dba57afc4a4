// Chooses the pictures behind the pages, by day and by night.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    property int currentIndex: 0
    required property ReaderImageLogic logic
    readonly property string pref: logic.places[currentIndex].pref

    title: Trans.tr("pref_personalise_backdrop_title")

    actions: AppButton {
        text: Trans.tr("common_importImage")

        onClicked: Imports.open("image")
    }

    AutoScrollRow {
        id: tabs
        centred: true
        height: 36
        width: parent.width - 16
        x: 8

        Repeater {
            model: page.logic.places

            PressArea {
                id: tab

                readonly property bool current: index === page.currentIndex
                required property int index
                required property var modelData

                Accessible.name: modelData.title + " " + Trans.tr(modelData.dark ? "mine_setting_dark" : "mine_setting_light")
                Accessible.selected: current
                height: tabs.height
                horizontalPadding: 8
                implicitWidth: implicitContentWidth + leftPadding + rightPadding
                role: Accessible.PageTab

                background: Item {
                    StateLayer {
                        control: tab
                        radius: Theme.radius
                    }
                }
                contentItem: Row {
                    spacing: 4

                    AppText {
                        anchors.verticalCenter: parent.verticalCenter
                        color: tab.current ? Theme.primary : Theme.onSurfaceVariant
                        font.pixelSize: tab.current ? 14 : 12
                        font.weight: tab.current ? Font.Bold : Font.Normal
                        text: tab.modelData.title
                    }
                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        color: tab.current ? Theme.primary : Theme.onSurfaceVariant
                        name: tab.modelData.dark ? "bedtime" : "light_mode"
                        size: 16
                    }
                }

                onClicked: {
                    page.currentIndex = index;
                    tabs.scrollTo(index);
                }
            }
        }
    }
    AppText {
        id: tips
        anchors.top: tabs.bottom
        color: Theme.secondary
        font.pixelSize: 12
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("pref_personalise_backdrop_tips")
        topPadding: 8
        width: parent.width
        wrapMode: Text.Wrap
    }
    PictureFiles {
        anchors.bottom: parent.bottom
        anchors.top: tips.bottom
        chosen: Prefs[page.pref]
        fullWidth: Window.width
        width: parent.width

        // The chosen one again takes it away.
        onPicked: picture => Prefs[page.pref] = picture === Prefs[page.pref] ? "" : picture
    }
}
