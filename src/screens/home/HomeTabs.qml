// The bar or rail with the tabs of the program.
import QtQuick
import Reader.Screens
import Reader.Ui

Rectangle {
    id: bar

    required property HomeLogic logic
    property bool vertical: false

    Accessible.role: Accessible.PageTabList
    color: Theme.surfaceContainer

    Grid {
        columns: bar.vertical ? 1 : repeater.count
        rowSpacing: 12
        y: bar.vertical ? 16 : 0

        Repeater {
            id: repeater
            model: bar.logic.tabs

            HomeTab {
                required property int index
                required property var modelData

                chosen: index === bar.logic.tab
                height: bar.vertical ? 56 : bar.height
                symbol: modelData.symbol
                text: Trans.tr(modelData.label)
                width: bar.vertical ? bar.width : bar.width / repeater.count

                onClicked: bar.logic.tab = index
            }
        }
    }
}
