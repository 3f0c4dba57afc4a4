// Popovers at all edges of the window.
import QtQuick
import Reader.Ui

RootView {
    id: root

    readonly property var books: ["小说 Novel", "有声书", "漫画 Comic", "文件"]

    Component.onCompleted: Navigator.open("/not_found")

    // The buttons need their places first.
    Timer {
        interval: 250
        running: true

        onTriggered: {
            for (const [view, anchor] of [[menu, topLeft], [panel, topRight], [longMenu, middle], [panel, bottomLeft], [menu, bottomRight]])
                Navigator.openPopover(view, anchor);
        }
    }
    PopoverButton {
        id: topLeft
        fill: Theme.tertiaryContainer
        label: "Menu"
        popover: menu
        symbol: "sort"
        x: 4
        y: 50
        z: 1
    }
    PopoverButton {
        id: topRight
        anchors.right: parent.right
        fill: Theme.tertiaryContainer
        label: "Panel"
        popover: panel
        symbol: "tune"
        y: 50
        z: 1
    }
    PopoverButton {
        id: middle
        anchors.centerIn: parent
        anchors.verticalCenterOffset: -60
        fill: Theme.tertiaryContainer
        label: "Long menu"
        popover: longMenu
        symbol: "menu"
        z: 1
    }
    PopoverButton {
        id: bottomLeft
        anchors.bottom: parent.bottom
        fill: Theme.tertiaryContainer
        label: "Panel"
        popover: panel
        symbol: "tune"
        x: 4
        z: 1
    }
    PopoverButton {
        id: bottomRight
        anchors.bottom: parent.bottom
        anchors.right: parent.right
        fill: Theme.tertiaryContainer
        label: "Menu"
        popover: menu
        symbol: "sort"
        z: 1
    }
    Component {
        id: menu
        PopoverMenu {
            items: root.books
            value: "有声书"
        }
    }
    Component {
        id: longMenu
        PopoverMenu {
            itemBuilder: item => item % 3 ? "第 " + item + " 章" : item + " A chapter with a very long title 很长的标题"
            items: Array.from({
                    "length": 40
                }, (_, index) => index)
            maxHeight: 480
            value: 12
        }
    }
    Component {
        id: panel
        PopoverMenuPanel {
            items: root.books.concat(["全部类型", "A rather long choice in English", "繁體中文的選項", "其他"])
            maxHeight: 300
            value: "全部类型"
        }
    }
}
