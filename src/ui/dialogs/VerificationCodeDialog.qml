// A target such as an e-mail address, and the code that was sent to it.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property VerificationCodeDialogLogic logic

    title: logic.title

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            enabled: !dialog.logic.busy
            text: Trans.tr("common_confirm")

            onClicked: dialog.logic.confirm(target.text, code.text)
        }
    ]

    Column {
        spacing: 12
        width: parent.width

        BoxField {
            id: target
            focus: true
            inputMethodHints: dialog.logic.keyboardType
            placeholderText: dialog.logic.hint
            width: parent.width

            onAccepted: sendButton.clicked()
        }
        Row {
            spacing: 8
            width: parent.width

            BoxField {
                id: code
                placeholderText: Trans.tr("account_pleaseInputCode")
                width: parent.width - sendButton.width - 8

                onAccepted: dialog.logic.confirm(target.text, text)
            }
            AppButton {
                id: sendButton
                enabled: !dialog.logic.busy && dialog.logic.remaining === 0
                font.pixelSize: 12
                height: 40
                kind: "tonal"
                text: {
                    if (dialog.logic.remaining > 0)
                        return dialog.logic.remaining + "s";
                    return Trans.tr(dialog.logic.sent ? "account_resendCode" : "account_sendCode");
                }

                onClicked: dialog.logic.send(target.text)
            }
        }
    }
}
