// What can be imported, and the places that it can come from.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property ImportDialogLogic logic

    implicitWidth: 360
    title: dialog.logic.title

    buttons: Row {
        id: origins
        width: dialog.width - 40

        Repeater {
            model: [{
                    "label": "import_origin_local",
                    "symbol": "download",
                    "start": () => dialog.logic.importLocal()
                }, {
                    "label": "import_origin_network",
                    "symbol": "cloud_download",
                    "start": () => dialog.logic.importNetwork()
                }, {
                    "label": "import_origin_qr",
                    "symbol": "qr_code",
                    "start": () => dialog.logic.importQr()
                }]

            PanelButton {
                required property var modelData

                label: Trans.tr(modelData.label)
                symbol: modelData.symbol
                width: origins.width / 3

                onClicked: modelData.start()
            }
        }
    }

    IconButton {
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.top: parent.top
        anchors.topMargin: 12
        iconSize: 16
        label: Trans.tr("common_close")
        parent: dialog
        symbol: "close"

        onClicked: Route.close()
    }
    Column {
        spacing: 8
        width: parent.width

        Repeater {
            model: dialog.logic.rows

            ImportRow {
                required property var modelData

                bold: modelData.bold
                label: modelData.kinds
                text: modelData.extensions
            }
        }
        Rectangle {
            color: Theme.outlineVariant
            height: 1
            width: parent.width
        }
        Repeater {
            model: dialog.logic.tips

            ImportRow {
                required property var modelData

                color: modelData.warning ? Theme.error : Theme.onSurfaceVariant
                label: modelData.label
                text: modelData.text
            }
        }
    }
}
