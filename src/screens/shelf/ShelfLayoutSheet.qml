// How the shelf looks; changes show at once.
import QtQuick
import Reader.Ui

CommonSheet {
    id: sheet

    readonly property var bars: ["group", "manage", "none"]
    required property var logic

    title: Trans.tr("shelf_layout_title")

    ChoiceSection {
        choices: ["shelf_layout_list", "shelf_layout_grid"]
        current: sheet.logic.grid ? 1 : 0
        title: Trans.tr("shelf_layout_view")

        onChosen: index => sheet.logic.grid = index === 1
    }
    Column {
        spacing: 4
        visible: sheet.logic.grid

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
            value: -sheet.logic.gridCount
            valueText: -value
            width: parent.width

            onMoved: sheet.logic.gridCount = -value
        }
    }
    ChoiceSection {
        choices: ["shelf_sort_complex", "shelf_sort_recentlyRead", "shelf_sort_recentlyUpdated", "shelf_sort_name"]
        current: sheet.logic.collation + 1
        title: Trans.tr("shelf_layout_sort")

        onChosen: index => sheet.logic.collation = index - 1
    }
    ChoiceSection {
        choices: sheet.bars.map(bar => "shelf_topBar_" + bar)
        current: sheet.bars.indexOf(sheet.logic.bar)
        title: Trans.tr("shelf_topBar_title")

        onChosen: index => sheet.logic.bar = sheet.bars[index]
    }
}
