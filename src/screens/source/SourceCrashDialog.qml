// The sources that may have ended the program.
import QtQuick
import Reader.Screens
import Reader.Ui

DialogFrame {
    id: dialog

    readonly property bool dismissible: false
    required property SourceCrashLogic logic

    Accessible.description: Trans.tr("source_mayCrashTips")
    Accessible.name: Trans.tr("common_warning")
    implicitWidth: Math.min(960, Window.width ?? 0)

    buttons: [
        AppButton {
            text: Trans.tr("common_disableAll")

            onClicked: dialog.logic.disableAll()
        },
        AppButton {
            text: Trans.tr("common_export")

            onClicked: dialog.logic.exportAll()
        },
        AppButton {
            text: Trans.tr("common_close")

            onClicked: dialog.logic.forget()
        }
    ]

    AppText {
        color: "#ff9800"
        font.pixelSize: 16
        font.weight: Font.Bold
        horizontalAlignment: Text.AlignHCenter
        text: Trans.tr("common_warning")
        width: parent.width
    }
    AppText {
        bottomPadding: 12
        text: "　　" + Trans.tr("source_mayCrashTips")
        topPadding: 12
        width: parent.width
        wrapMode: Text.Wrap
    }
    AdaptiveGrid {
        fullWidth: width
        height: Math.min(view.contentHeight, 0.5 * (dialog.Window.height ?? 0))
        itemHeight: 60
        model: dialog.logic.editor.list
        width: parent.width

        delegate: SourceTile {
            id: tile
            editor: dialog.logic.editor
            showsWeight: false

            more: IconButton {
                color: Theme.outline
                label: Trans.tr("common_delete") + ": " + tile.name
                symbol: "delete"

                onClicked: dialog.logic.remove(tile.url)
            }

            onOpened: dialog.logic.toggle(url, !sourceEnabled)
            onSwitched: value => dialog.logic.toggle(url, value)
        }
    }
}
