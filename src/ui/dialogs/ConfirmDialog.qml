// A question: closes with true or false, or with nothing when it is dismissed.
//   Navigator.openDialog("Ui/ConfirmDialog.qml", {message: …}, yes => { if (yes) … })
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    property string confirmText: Trans.tr("common_confirm")
    required property string message

    question: message
    title: Trans.tr("common_prompt")

    buttons: [
        AppButton {
            danger: true
            text: dialog.confirmText

            onClicked: Route.close(true)
        },
        AppButton {
            focus: true
            text: Trans.tr("common_cancel")

            onClicked: Route.close(false)
        }
    ]

    AppText {
        lineHeight: 1.3
        text: dialog.message
        width: parent.width
        wrapMode: Text.Wrap
    }
}
