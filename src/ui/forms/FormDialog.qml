// A dialog in which one thing is edited, over a FormLogic, its `editor`. It stays open when that can't be saved:
//   FormDialog { id: dialog; title: Trans.tr("…"); FormField { …; onSubmitted: dialog.submit() } SwitchCell { … } }
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    // Who opens it wants to write at once.
    readonly property bool asks: false
    required property FormLogic editor
    default property alias fields: form.data

    function submit() {
        editor.commit();
    }

    buttons: [
        AppButton {
            enabled: !dialog.editor.saving
            text: Trans.tr("common_commit")

            onClicked: dialog.submit()
        },
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        }
    ]

    Component.onCompleted: editor.check = () => form.isValid()

    Form {
        id: form
        width: parent.width

        Component.onCompleted: fieldsIn(form)[0].children[1].focus = true
    }
}
