// Adds or changes a search engine or a favourite.
import QtQuick
import Reader.Screens
import Reader.Ui

FormDialog {
    id: dialog

    required property SiteEditLogic logic

    editor: logic
    title: logic.title

    FormField {
        check: text => text === "" ? "form_nameIsRequired" : ""
        hint: Trans.tr("site_namePlaceholder")
        label: Trans.tr("site_nameLabel")
        value: dialog.logic.site.name

        onEdited: text => dialog.logic.site.name = text
        onSubmitted: address.nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    }
    FormField {
        id: address
        check: text => dialog.logic.problemOf(text)
        hint: Trans.tr("site_urlPlaceholder")
        inputMethodHints: Qt.ImhUrlCharactersOnly
        label: Trans.tr("site_urlLabel")
        value: dialog.logic.site.url

        onEdited: text => dialog.logic.site.url = text
        onSubmitted: dialog.submit()
    }
    SwitchCell {
        color: "transparent"
        title: Trans.tr("common_pin")
        value: dialog.logic.site.top
        visible: dialog.logic.showPin

        onChanged: value => dialog.logic.site.top = value
    }
}
