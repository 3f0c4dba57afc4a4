// What a row with several choices opens.
import QtQuick
import Reader.Ui

RootView {
    Component.onCompleted: Navigator.open("/not_found")

    PopoverMenuCell {
        id: cell
        itemBuilder: item => ["仿真翻页", "Slide", "覆盖", "Scroll up and down", "无动画"][item]
        items: [0, 1, 2, 3, 4]
        title: "翻页方式 Page turning"
        value: 2
        width: parent.width
        y: 200
        z: 1

        Timer {
            interval: 250
            running: true

            onTriggered: cell.tap()
        }
    }
}
