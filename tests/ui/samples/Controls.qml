// The basic controls in all their states: tools/shot tests/ui/samples/Controls.qml
import QtQuick
import Reader.Ui

PageFrame {
    id: page
    title: "书架 A rather long title 這是一個很長的標題 that has to be cut somewhere at the end of the line"

    actions: [
        IconButton {
            label: "Search"
            symbol: "search"
        },
        IconButton {
            label: "More"
            symbol: "more_vert"
        }
    ]

    ScrollArea {
        anchors.fill: parent
        padding: 16
        spacing: 16

        Flow {
            spacing: 8
            width: parent.width

            Repeater {
                model: ["text", "filled", "tonal", "pale", "outlined"]

                AppButton {
                    required property string modelData

                    kind: modelData
                    text: modelData + " 确定"
                }
            }
            Repeater {
                model: ["text", "filled"]

                AppButton {
                    required property string modelData

                    danger: true
                    kind: modelData
                    symbol: "delete"
                    text: "删除"
                }
            }
            AppButton {
                enabled: false
                kind: "filled"
                text: "disabled"
            }
            RoundButton {
                label: "Next"
                symbol: "skip_next"
            }
        }
        Flow {
            spacing: 8
            width: Math.min(parent.width, 480)

            EntryButton {
                symbol: "schedule"
                text: "阅读时长"
                value: "128小时"
            }
            EntryButton {
                symbol: "info"
                text: "A rather long label that is cut"
                value: "4.0.0"
            }
        }
        Flow {
            spacing: 8
            width: parent.width

            Repeater {
                model: ["search", "favorite", "star", "menu_book", "settings", "play_arrow", "more_vert", "sort", "grid_view", "auto_stories"]

                Column {
                    required property string modelData

                    Icon {
                        name: modelData
                    }
                    Icon {
                        filled: true
                        name: modelData
                        size: 32
                    }
                }
            }
            ProgressRing {
            }
            ProgressRing {
                progress: 0.7
            }
        }
        Row {
            spacing: 16

            AppSwitch {
            }
            AppSwitch {
                chosen: true
            }
            AppSwitch {
                chosen: true
                enabled: false
            }
        }
        AppSlider {
            value: 0.4
            width: parent.width
        }
        FieldBase {
            placeholderText: "输入关键字 keyword"
            width: parent.width
        }
        FieldBase {
            text: "我的书 My book"
            width: parent.width
        }
        Grid {
            columns: 4
            spacing: 4

            Repeater {
                model: ["primary", "onPrimary", "primaryContainer", "onPrimaryContainer", "inversePrimary", "secondary", "secondaryContainer", "onSecondaryContainer", "tertiary", "tertiaryContainer", "error", "errorContainer", "surface", "surfaceContainerLow", "surfaceContainer", "surfaceContainerHigh", "surfaceContainerHighest", "onSurfaceVariant", "outline", "outlineVariant"]

                Rectangle {
                    required property string modelData

                    color: page.Theme[modelData]
                    height: 24
                    width: 80

                    AppText {
                        anchors.centerIn: parent
                        color: parent.color.hslLightness > 0.5 ? "black" : "white"
                        elide: Text.ElideRight
                        font.pixelSize: 9
                        text: modelData
                        width: 76
                    }
                }
            }
        }
    }
}
