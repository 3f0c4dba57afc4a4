// How the shelf looks; changes show at once.
import QtQuick
import Reader.Ui

CommonSheet {
    id: sheet

    readonly property var bars: ["group", "manage", "none"]
    readonly property var orders: [undefined, "readFirst", "updateFirst", "name"]

    title: Trans.tr("shelf_layout_title")

    ChoiceSection {
        choices: ["shelf_layout_list", "shelf_layout_grid"]
        current: Prefs.shelfGrid ? 1 : 0
        title: Trans.tr("shelf_layout_view")

        onChosen: index => Prefs.shelfGrid = index === 1
    }
    Column {
        spacing: 4
        visible: Prefs.shelfGrid

        AppText {
            color: Theme.onSurfaceVariant
            font.pixelSize: 12
            text: Trans.tr("shelf_layout_size")
        }
        // Fewer covers side by side are larger.
        AppSlider {
            Accessible.name: Trans.tr("shelf_layout_size")
            from: -8
            snapMode: AppSlider.SnapAlways
            stepSize: 1
            to: -3
            value: -Prefs.shelfGridCount
            valueText: -value
            width: parent.width

            onMoved: Prefs.shelfGridCount = -value
        }
    }
    ChoiceSection {
        choices: ["shelf_sort_complex", "shelf_sort_recentlyRead", "shelf_sort_recentlyUpdated", "shelf_sort_name"]
        current: sheet.orders.indexOf(Prefs.collation)
        title: Trans.tr("shelf_layout_sort")

        onChosen: index => Prefs.collation = sheet.orders[index]
    }
    ChoiceSection {
        choices: sheet.bars.map(bar => "shelf_topBar_" + bar)
        current: sheet.bars.indexOf(Prefs.shelfBar)
        title: Trans.tr("shelf_topBar_title")

        onChosen: index => Prefs.shelfBar = sheet.bars[index]
    }
}
