// Asks for the address of something to import: closes with it, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    // From the first try on, what is wrong is said while typing.
    property bool checked: false
    // A press beside it would lose what was typed.
    readonly property bool dismissible: field.text === ""
    readonly property string problem: checked ? Imports.errorOf(field.text) : ""

    function submit() {
        checked = true;
        if (Imports.errorOf(field.text) === "")
            Route.close(field.text);
        else
            Toast.show(Trans.tr("form_inputError"));
    }

    question: Trans.tr("import_tips_urlDialogTips")
    title: Trans.tr("common_netImport")

    buttons: [
        AppButton {
            text: Trans.tr("common_commit")

            onClicked: dialog.submit()
        },
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        }
    ]

    Column {
        spacing: 16
        width: parent.width

        AppText {
            font.pixelSize: 12
            lineHeight: 1.3
            text: Trans.tr("import_tips_urlDialogTips")
            width: parent.width
            wrapMode: Text.Wrap
        }
        Column {
            spacing: 4
            width: parent.width

            AppText {
                color: dialog.problem === "" ? Theme.onSurfaceVariant : Theme.error
                font.pixelSize: 12
                text: dialog.problem === "" ? Trans.tr("source_url_label") : dialog.problem
                width: parent.width
                wrapMode: Text.Wrap
            }
            TextBox {
                id: field
                focus: true
                hint: Trans.tr("source_url_hint")
                inputMethodHints: Qt.ImhUrlCharactersOnly
                width: parent.width

                onSubmitted: dialog.submit()
            }
        }
    }
}
