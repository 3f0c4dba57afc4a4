// Asks for a line of text: closes with it, trimmed, or with nothing.
//   Navigator.openDialog("Ui/InputDialog.qml", {title: …, hint: …, text: …}, text => …)
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    property string hint
    property alias text: field.text

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            text: Trans.tr("common_confirm")

            onClicked: field.accepted()
        }
    ]

    BoxField {
        id: field
        focus: true
        placeholderText: dialog.hint
        width: parent.width

        onAccepted: Route.close(text.trim())
    }
}
