// Rows of lists, their headers and the number controls: tools/shot tests/ui/samples/Cells.qml
import QtQuick
import QtQuick.Templates
import Reader.Ui

PageFrame {
    title: "Cells 列表"

    ScrollArea {
        anchors.fill: parent
        padding: 16
        spacing: 8

        SectionHeader {
            leftPadding: 4
            rightPadding: 0
            title: "阅读设置 Reading, a title that takes more than one line when the window is narrow 這是一個很長的分組標題"
            width: parent.width

            actions: [
                AppButton {
                    text: "全部"
                },
                IconButton {
                    iconSize: 16
                    label: "Help"
                    symbol: "help"
                }
            ]
        }
        ListCell {
            title: "字体 Font"
            trailingText: "系统默认"
            width: parent.width

            onTap: console.log("tap")
        }
        ListCell {
            subtitle: "开启后，阅读时会记录每天的阅读时长，并在统计页面中以热力图的形式展示出来。Reading times are kept on this machine only and never leave it, whatever else is synchronised with the cloud folder."
            title: "记录阅读时长，以便在统计页面中按天、按月、按年查看 a long title that has to be cut somewhere"
            trailingText: "每天 30 分钟 a rather long value as well"
            width: parent.width

            onTap: console.log("tap")
        }
        ListCell {
            title: "Nothing happens here"
            trailingText: "4.0.0"
            width: parent.width
        }
        ListCell {
            danger: true
            subtitle: "此操作无法撤销"
            title: "清除全部数据"
            width: parent.width

            leading: TextIcon {
                text: "笔趣阁"
            }

            onTap: console.log("tap")
        }
        SwitchCell {
            subtitle: "Volume keys turn pages"
            title: "音量键翻页"
            value: true
            width: parent.width

            onChanged: now => value = now
        }
        SwitchCell {
            title: "自动更新"
            width: parent.width

            onChanged: now => value = now
        }
        CheckmarkCell {
            isChecked: true
            title: "简体中文"
            width: parent.width

            onTap: isChecked = !isChecked
        }
        CheckmarkCell {
            title: "English"
            width: parent.width

            onTap: isChecked = !isChecked
        }
        NumberStepperCell {
            max: 20
            min: 1
            title: "同时搜索的书源"
            value: 8
            width: parent.width

            onChanged: now => console.log(now)
        }
        Row {
            spacing: 8

            Repeater {
                model: ["", "abc", "笔趣阁", "起点", "Δelta", "😀 smile"]

                TextIcon {
                    required property string modelData

                    text: modelData
                }
            }
        }
        Rectangle {
            color: "#303030"
            height: 96
            radius: 8
            width: parent.width

            Column {
                anchors.fill: parent
                anchors.margins: 8
                spacing: 8

                SlideStepper {
                    max: 40
                    title: "字号"
                    value: 18
                    width: parent.width

                    onChanged: now => console.log(now)
                }
                SlideStepper {
                    title: "Line spacing"
                    value: 0
                    width: parent.width
                }
            }
        }
        Repeater {
            model: [0, 0.4, 1]

            SpeechSlider {
                required property real modelData

                value: modelData
                width: parent.width
            }
        }
    }

    component SpeechSlider: Slider {
        id: slider
        implicitHeight: 24

        background: FullRoundedRectSliderTrackShape {
            control: slider
            secondaryPosition: 0.7
        }
        handle: TextSliderThumbShape {
            control: slider
            text: "12:34 / 56:78"
        }
    }
}
