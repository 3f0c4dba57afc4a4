// The releases of the program.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property ChangeLogLogic logic

    title: Trans.tr("mine_about_changelog")

    AdaptiveGrid {
        id: grid
        anchors.fill: parent
        focus: true
        itemHeight: 50
        model: page.logic.logs
        padding: 16

        delegate: ListCell {
            required property int index
            required property string intro
            required property string version

            subtitle: intro
            title: version

            onTap: page.logic.open(index)
        }
    }
    EmptyWidget {
        id: empty
        anchors.fill: parent
        icon: "history"
        load: page.logic.reload
        visible: grid.count === 0
    }
    RefreshView {
        area: empty.visible ? empty : grid.view
        running: page.logic.reload.running && !page.logic.reload.pending

        onRefresh: page.logic.reload.now()
    }
}
