// What a row with several choices opens.
import QtQuick
import Reader.Ui

RootView {
    Component.onCompleted: {
        Navigator.open("/not_found");
        Navigator.openSheet(sheet);
    }

    Component {
        id: sheet
        CommonSheet {
            title: "翻页 Page turning"

            PopoverMenuCell {
                id: cell
                itemBuilder: item => ["仿真翻页", "Slide", "覆盖", "Scroll up and down", "无动画"][item]
                items: [0, 1, 2, 3, 4]
                title: "翻页方式 Animation"
                value: 2

                Timer {
                    interval: 300
                    running: true

                    onTriggered: cell.tap()
                }
            }
            Item {
                height: 160
            }
        }
    }
}
