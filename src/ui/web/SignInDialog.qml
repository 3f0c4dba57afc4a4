// Asks for the name and password that a web site wants: closes with {user, password}, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    // A press beside it would lose what was typed.
    readonly property bool dismissible: user.text === "" && password.text === ""

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            text: Trans.tr("common_confirm")

            onClicked: password.accepted()
        }
    ]

    Column {
        spacing: 12
        width: parent.width

        BoxField {
            id: user
            focus: true
            placeholderText: Trans.tr("backup_webdav_account")
            width: parent.width

            onAccepted: password.forceActiveFocus()
        }
        BoxField {
            id: password
            echoMode: TextInput.Password
            placeholderText: Trans.tr("common_password")
            width: parent.width

            onAccepted: Route.close({
                    "user": user.text,
                    "password": text
                })
        }
    }
}
