// Adds or changes an account of a net disk.
import QtQuick
import Reader.Screens
import Reader.Ui

DialogFrame {
    id: dialog

    readonly property bool asks: false
    required property WebDavEditLogic logic

    title: logic.title

    buttons: [
        AppButton {
            foreground: Theme.secondary
            text: Trans.tr("common_close")

            onClicked: Route.close()
        },
        AppButton {
            enabled: !dialog.logic.testing
            text: Trans.tr("backup_netdisk_testLink")

            onClicked: dialog.logic.test()
        },
        AppButton {
            enabled: !dialog.logic.saving
            text: Trans.tr("common_commit")

            onClicked: dialog.logic.commit()
        }
    ]

    Column {
        spacing: 12
        width: parent.width

        Field {
            focus: true
            label: "common_name"
            text: dialog.logic.account.name

            onTextEdited: dialog.logic.account.name = text
        }
        Field {
            inputMethodHints: Qt.ImhUrlCharactersOnly
            label: "common_url"
            text: dialog.logic.account.url

            onTextEdited: dialog.logic.account.url = text
        }
        Field {
            inputMethodHints: Qt.ImhNoAutoUppercase
            label: "common_username"
            text: dialog.logic.account.username

            onTextEdited: dialog.logic.account.username = text
        }
        Field {
            echoMode: TextInput.Password
            inputMethodHints: Qt.ImhHiddenText
            label: "common_password"
            passwordCharacter: "•"
            text: dialog.logic.account.password

            onTextEdited: dialog.logic.account.password = text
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
