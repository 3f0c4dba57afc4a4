// Colours in the three tabs, and the hot key.
import QtQuick
import Reader.Samples
import Reader.Ui

PageFrame {
    id: page

    property color chosen: "#4CAF50"

    title: "Pickers"

    ScrollArea {
        anchors.fill: parent
        padding: 16
        spacing: 16

        Row {
            spacing: 16

            HotKeyPicker {
                hotKey: Samples.hotKey()
            }
            HotKeyPicker {
                id: empty
                Component.onCompleted: empty.start()
            }
        }
        Flow {
            spacing: 16
            width: parent.width

            Repeater {
                model: 3

                Rectangle {
                    required property int index

                    color: Theme.surfaceContainerHigh
                    height: 340
                    radius: Theme.dialogRadius
                    width: 320

                    AppColorPicker {
                        anchors.fill: parent
                        anchors.margins: 10
                        color: page.chosen
                        initialIndex: parent.index

                        onPicked: color => page.chosen = color
                    }
                }
            }
        }
    }
}
