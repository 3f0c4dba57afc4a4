// Text fields, tags, marked words, radio buttons, discs, and rows that open a popover.
import QtQuick
import Reader.Ui

PageFrame {
    title: "Small views"

    ScrollArea {
        anchors.fill: parent
        padding: 16
        spacing: 12

        RTextField {
            color: Theme.surfaceContainerHigh
            width: parent.width
        }
        RTextField {
            color: Theme.surfaceContainerHigh
            showDefaultPrefix: true
            text: "红楼梦 The Dream of the Red Chamber and some more words for a narrow window"
            width: parent.width

            Component.onCompleted: forceActiveFocus()
        }
        RTextField {
            color: Theme.surfaceContainerHigh
            text: "suffix, and a text that is too long for its field 很长的文字很长的文字"
            width: parent.width

            prefix: Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: "search"
            }
            suffix: IconButton {
                label: "Filter"
                padding: 8
                symbol: "tune"
            }
        }
        RTextField {
            clearIconSize: 16
            color: "transparent"
            fontSize: 14
            height: 20
            hint: ""
            radius: 2
            text: "分组名 Group"

            prefix: Item {
            }
        }
        Flow {
            spacing: 8
            width: parent.width

            Repeater {
                model: ["玄幻", "Fantasy", "一个非常非常长的分组名称", "A very long group name"]

                TagWidget {
                    required property string modelData

                    text: modelData
                }
            }
            TagWidget {
                icon: "cancel"
                text: "书源"

                onTap: Toast.show("tag")
            }
            TagWidget {
                fontSize: 16
                text: "第一章"
            }
            TagWidget {
                color: "green"
                fontSize: 8
                icon: "bolt"
                text: "可读"
                textColor: "white"
            }
        }
        Row {
            spacing: 8

            Repeater {
                model: [24, 36, 48]

                FlatIcon {
                    required property int modelData

                    icon: "favorite"
                    size: modelData
                }
            }
            FlatIcon {
                color: Theme.primary
                icon: "history"
                size: 48
            }
        }
        HighlightText {
            color: Theme.secondary
            highlightColor: Theme.onSecondaryContainer
            text: "　　黛玉 said <b>nothing</b> & smiled.   Three  blanks.\n第二行 DaiYu 黛玉又说：“这里是一段很长的文字，它一直写到第四行以后才会结束，所以要在第四行的末尾用省略号截断，剩下的文字就看不见了。”".repeat(3)
            width: parent.width
            words: ["黛玉", "daiyu", "."]
        }
        Row {
            Repeater {
                model: ["时间", "Name", "更新"]

                RadioTextButton {
                    required property int index
                    required property string modelData

                    groupValue: 1
                    label: modelData
                    value: index
                }
            }
        }
        PopoverMenuCell {
            itemBuilder: item => ["关闭", "Open", "一个很长的选项 a long choice"][item]
            items: [0, 1, 2]
            title: "翻页方式 Page turning"
            value: 2
            width: parent.width
        }
        PopoverMenuCell {
            items: [0, 1, 2]
            title: "没有值"
            width: parent.width
        }
    }
}
