// What can be done to one thing, such as a book or a group of the shelf: the `actions` of its logic.
import QtQuick
import Reader.Ui

BottomSheetPanel {
    id: panel

    required property var logic

    Repeater {
        model: panel.logic.actions

        PanelButton {
            required property var modelData

            closeFirst: true
            filled: modelData.filled ?? false
            label: Trans.tr(modelData.label)
            symbol: modelData.symbol

            onClicked: panel.logic.onAction(modelData.key)
        }
    }
}
