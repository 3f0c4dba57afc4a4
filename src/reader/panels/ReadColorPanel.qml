// A colour of the theme.
import QtQuick
import Reader.Reading
import Reader.Ui

BottomPanel {
    id: panel

    readonly property ThemeEditor editor: logic.themeEditor

    // The text behind it must stay in view.
    implicitHeight: Math.min(480, 0.72 * Window.height)
    title: editor.title

    actions: IconButton {
        color: Theme.primary
        label: Trans.tr("common_close")
        symbol: "close"

        onClicked: panel.logic.panel.home()
    }

    Item {
        AppColorPicker {
            anchors.bottom: cleanButton.top
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.top: parent.top
            color: panel.editor.color
            initialIndex: panel.editor.colorTab
            width: Math.min(parent.width, 640)

            onPicked: color => panel.editor.chooseColor(color)
            onTabChanged: index => panel.editor.colorTab = index
        }
        AppButton {
            id: cleanButton
            anchors.bottom: parent.bottom
            anchors.bottomMargin: 4
            anchors.horizontalCenter: parent.horizontalCenter
            text: Trans.tr("common_clean")

            onClicked: panel.editor.chooseColor(undefined)
        }
    }
}
