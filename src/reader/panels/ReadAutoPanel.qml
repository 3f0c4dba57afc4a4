// How fast the pages turn by themselves, and how.
import QtQuick
import Reader.Ui

BottomPanel {
    id: panel
    implicitHeight: 208
    title: Trans.tr("read_autoRead")

    Column {
        spacing: 8

        AppSlider {
            Accessible.name: Trans.tr("read_scrollSpeed")
            anchors.horizontalCenter: parent.horizontalCenter
            from: Prefs.low("flipAutoSpeed")
            height: 40
            snapMode: AppSlider.SnapAlways
            stepSize: 1
            to: Prefs.high("flipAutoSpeed")
            trackColor: Theme.inversePrimary
            value: Prefs.flipAutoSpeed
            valueText: panel.logic.panel.speedText(value)
            width: Math.min(parent.width - 32, 640)

            onMoved: Prefs.flipAutoSpeed = value
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 32

            Repeater {
                model: ["scroll", "erase"]

                ChoiceButton {
                    required property string modelData

                    chosen: (Prefs.flipAutoMode === "erase") === (modelData === "erase")
                    text: Trans.tr("typing_flip_" + modelData)
                    width: 120

                    onClicked: panel.logic.panel.changeFlipAutoMode(modelData)
                }
            }
        }
        Rectangle {
            color: Qt.alpha(Theme.primary, 0.15)
            height: 1
            width: parent.width
        }
        AppButton {
            anchors.horizontalCenter: parent.horizontalCenter
            symbol: "power_settings_new"
            text: Trans.tr("read_exitAutoRead")

            onClicked: panel.logic.panel.home()
        }
    }
}
