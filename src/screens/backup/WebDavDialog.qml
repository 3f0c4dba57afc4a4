// Edits an account of a net disk: closes with its four texts, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property var account
    required property var logic
    readonly property var values: [nameField.text, urlField.text.trim(), userField.text, passwordField.text]

    buttons: [
        AppButton {
            foreground: Theme.secondary
            text: Trans.tr("common_close")

            onClicked: Route.close()
        },
        AppButton {
            enabled: !dialog.logic.testing
            text: Trans.tr("backup_netdisk_testLink")

            onClicked: dialog.logic.test(dialog.values)
        },
        AppButton {
            text: Trans.tr("common_commit")

            onClicked: Route.close(dialog.values)
        }
    ]

    Column {
        spacing: 12
        width: parent.width

        Field {
            id: nameField
            focus: true
            label: "common_name"
            text: dialog.account[0]
        }
        Field {
            id: urlField
            inputMethodHints: Qt.ImhUrlCharactersOnly
            label: "common_url"
            text: dialog.account[1]
        }
        Field {
            id: userField
            inputMethodHints: Qt.ImhNoAutoUppercase
            label: "common_username"
            text: dialog.account[2]
        }
        Field {
            id: passwordField
            echoMode: TextInput.Password
            inputMethodHints: Qt.ImhHiddenText
            label: "common_password"
            passwordCharacter: "•"
            text: dialog.account[3]
        }
    }

    component Field: BoxField {
        required property string label

        Accessible.name: Trans.tr(label)
        placeholderText: Trans.tr(label)
        width: parent.width

        onAccepted: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    }
}
