// Adds or changes a rule for links.
import QtQuick
import Reader.Screens
import Reader.Ui

FormDialog {
    id: dialog

    required property InterceptorEditLogic logic

    editor: logic
    title: logic.title

    FormField {
        check: text => dialog.logic.problemOf(text)
        hint: Trans.tr("interceptor_regexPlaceholder")
        inputMethodHints: Qt.ImhUrlCharactersOnly
        label: Trans.tr("interceptor_regexLabel")
        value: dialog.logic.pattern

        onEdited: text => dialog.logic.pattern = text
        onSubmitted: dialog.submit()
    }
    SwitchCell {
        color: "transparent"
        title: Trans.tr("common_enable")
        value: dialog.logic.active

        onChanged: value => dialog.logic.active = value
    }
}
