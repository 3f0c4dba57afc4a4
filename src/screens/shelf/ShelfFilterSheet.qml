// Narrows the shelf; choices take effect at once.
import QtQuick
import Reader.Screens
import Reader.Ui

CommonSheet {
    id: sheet

    required property ShelfFilter filter

    title: Trans.tr("shelf_filter_title")

    Repeater {
        model: sheet.filter.sections

        ChoiceSection {
            required property int index
            required property var modelData

            choices: modelData.items
            current: sheet.filter.chosen[index]
            title: Trans.tr(modelData.title)
            visible: choices.length > 0
            width: parent.width

            onChosen: item => sheet.filter.tap(index, item)
        }
    }
    AppButton {
        enabled: sheet.filter.active
        text: Trans.tr("shelf_filter_clean")

        onClicked: sheet.filter.clear()
    }
}
