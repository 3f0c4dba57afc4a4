// One rule that finds the headings of plain-text novels.
import QtQuick
import Reader.Screens
import Reader.Ui

FormPage {
    id: page

    readonly property var rule: logic.rule
    required property TocRuleEditLogic logic

    editor: logic
    title: Trans.tr(logic.isNew ? "mine_txtTocRule_add" : "mine_txtTocRule_edit")

    FormField {
        hint: Trans.tr("mine_txtTocRule_form_nameHint")
        label: Trans.tr("mine_txtTocRule_form_name")
        value: page.rule.name

        onEdited: text => page.logic.rule.name = text
    }
    FormField {
        hint: Trans.tr("mine_txtTocRule_form_patternHint")
        label: Trans.tr("mine_txtTocRule_form_pattern")
        multiline: true
        note: Trans.tr("mine_txtTocRule_form_patternHelper")
        value: page.rule.rule
        warning: page.logic.isBroken ? Trans.tr("form_brokenPattern") : ""

        onEdited: text => page.logic.rule.rule = text
    }
    FormField {
        hint: Trans.tr("mine_txtTocRule_form_exampleHint")
        label: Trans.tr("mine_txtTocRule_form_example")
        multiline: true
        value: page.rule.example

        onEdited: text => page.logic.rule.example = text
    }
}
