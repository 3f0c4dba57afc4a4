// How long the screen stays awake after the reader was last used.
import QtQuick
import Reader.Reading
import Reader.Ui

BottomPanel {
    id: panel

    readonly property Read3rdWake wake: logic.wake

    implicitHeight: 184
    title: Trans.tr("read_wakelock_titleLong")

    Item {
        Column {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8
            width: Math.min(parent.width - 32, 640)

            AppText {
                color: Theme.secondary
                elide: Text.ElideRight
                font.pixelSize: 12
                height: 32
                horizontalAlignment: Text.AlignHCenter
                maximumLineCount: 2
                text: panel.wake.detail
                verticalAlignment: Text.AlignVCenter
                width: parent.width
                wrapMode: Text.Wrap
            }
            Row {
                id: options
                spacing: 8
                width: parent.width

                Repeater {
                    model: [-1, 0, 15, 30, 60, 90]

                    ChoiceButton {
                        required property int modelData

                        chosen: Prefs.wakelockTime === 60 * modelData
                        font.pixelSize: 11
                        text: panel.wake.option(modelData)
                        width: (options.width - 5 * options.spacing) / 6

                        onClicked: {
                            panel.wake.changeMinutes(modelData);
                            slider.value = Math.max(0, modelData);
                        }
                    }
                }
            }
            AppSlider {
                id: slider

                property bool dragged: false

                Accessible.name: Trans.tr("read_wakelock_titleLong")
                height: 40
                snapMode: AppSlider.SnapAlways
                stepSize: 1
                to: 90
                trackColor: Theme.inversePrimary
                width: parent.width

                Component.onCompleted: value = Math.max(0, panel.wake.seconds / 60)
                // Keys move it without a press.
                onMoved: pressed ? dragged = true : panel.wake.changeMinutes(value)
                onPressedChanged: {
                    if (!pressed && dragged)
                        panel.wake.changeMinutes(value);
                    dragged = false;
                }
            }
        }
    }
}
