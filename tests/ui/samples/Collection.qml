// Sections with cells of their own, from a model, and without any.
import QtQuick
import Reader.Ui

PageFrame {
    title: "Collection"

    CollectionView {
        id: view
        anchors.fill: parent
        tabs: true

        Component.onCompleted: {
            if (Qt.application.arguments.includes("--scrolled"))
                view.scrollTo(2);
        }

        CollectionSection {
            title: "通用 General"

            actions: [
                IconButton {
                    iconSize: 16
                    label: "Add"
                    symbol: "add"
                }
            ]

            SwitchCell {
                title: "夜间模式"
            }
            ListCell {
                title: "语言"
                trailingText: "简体中文"

                onTap: console.log("language")
            }
            ListCell {
                title: "Hidden"
                visible: false
            }
            NumberStepperCell {
                title: "Count"
                value: 3
            }
        }
        CollectionSection {
            title: "空 Nothing here"
        }
        CollectionSection {
            itemHeight: 64
            model: 1000
            title: "下载任务 Downloads"

            delegate: ListCell {
                required property int index

                subtitle: "已完成 " + index + "%"
                title: "任务 " + index

                onTap: console.log(index)
            }
        }
        CollectionSection {
            title: "About"

            ListCell {
                title: "Version"
                trailingText: "4.0.0"
            }
        }
    }
}
