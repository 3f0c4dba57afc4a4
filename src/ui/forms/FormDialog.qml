// A dialog in which one thing is edited, over a FormLogic. It stays open when that can't be saved:
//   FormDialog { id: dialog; title: Trans.tr("…"); FormField { …; onSubmitted: dialog.submit() } SwitchCell { … } }
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    default property alias fields: form.data
    required property var logic

    function submit() {
        logic.commit();
    }

    buttons: [
        AppButton {
            enabled: !dialog.logic.saving
            text: Trans.tr("common_commit")

            onClicked: dialog.submit()
        },
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.back()
        }
    ]

    Component.onCompleted: logic.check = () => form.isValid()

    Form {
        id: form
        width: parent.width

        Component.onCompleted: fieldsIn(form)[0].children[1].focus = true
    }
}
