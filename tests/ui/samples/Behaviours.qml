// Panels that slide in from the edges, blinking, tabs, and pictures from the network; to be run in a window.
import QtQuick
import QtQuick.Layouts
import Reader.Ui

TwoFingerTapDetector {
    id: page

    property bool shown: false

    Component.onCompleted: shown = true
    onTwoFingerTap: Toast.show("Two fingers")

    Column {
        anchors.centerIn: parent
        spacing: 16
        width: 240

        AppButton {
            anchors.horizontalCenter: parent.horizontalCenter
            kind: "filled"
            text: page.shown ? "Hide" : "Show"

            onClicked: page.shown = !page.shown
        }
        BlinkingWidget {
            anchors.horizontalCenter: parent.horizontalCenter
            minOpacity: 0.5

            AppText {
                text: "正在加载…"
            }
        }
        PlainTabs {
            id: tabs
            titles: ["目录", "书签", "Notes and highlights", "其他"]
            width: parent.width
        }
        StackLayout {
            currentIndex: tabs.currentIndex
            height: 60
            width: parent.width

            Repeater {
                model: tabs.titles

                KeepAliveWrapper {
                    required property string modelData

                    AppText {
                        horizontalAlignment: Text.AlignHCenter
                        text: modelData
                    }
                }
            }
        }
        Row {
            spacing: 8

            NetImage {
                height: 60
                width: 60
            }
            NetImage {
                height: 60
                radius: 30
                url: "http://127.0.0.1:9/none.jpg"
                width: 60

                errorView: Icon {
                    property string error

                    name: "broken_image"
                }
            }
        }
    }
    Repeater {
        model: ["top", "bottom", "left", "right"]

        SlidePanel {
            id: panel

            required property string modelData

            direction: modelData
            show: page.shown

            Rectangle {
                color: Theme.surfaceContainerHigh
                implicitHeight: 56
                implicitWidth: 56

                AppText {
                    anchors.centerIn: parent
                    text: panel.modelData
                }
            }
        }
    }
}
