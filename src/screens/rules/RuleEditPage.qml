// One replace rule.
import QtQuick
import Reader.Screens
import Reader.Ui

FormPage {
    id: page

    readonly property var rule: logic.rule
    required property RuleEditLogic logic

    editor: logic
    title: Trans.tr(logic.isNew ? "mine_replaceRule_add" : "mine_replaceRule_edit")

    Column {
        spacing: 6
        visible: page.logic.fromSelection

        AppText {
            bottomPadding: 4
            font.pixelSize: 16
            font.weight: Font.Bold
            horizontalAlignment: Text.AlignHCenter
            text: Trans.tr("mine_replaceRule_form_fromSelection")
            width: parent.width
            wrapMode: Text.Wrap
        }
        Repeater {
            model: [["selectedText", page.logic.selectedText, 5], ["bookName", page.logic.bookName, 1], ["source", page.logic.sourceName, 1]]

            AppText {
                required property var modelData

                color: Theme.onSurfaceVariant
                elide: Text.ElideRight
                font.pixelSize: 12
                maximumLineCount: modelData[2]
                text: Trans.tr("mine_replaceRule_form_" + modelData[0]) + ": " + modelData[1]
                textFormat: Text.PlainText
                width: parent?.width ?? 0
                wrapMode: Text.Wrap
            }
        }
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_nameHint")
        label: Trans.tr("mine_replaceRule_form_name")
        value: page.rule.name

        onEdited: text => page.logic.rule.name = text
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_groupHint")
        label: Trans.tr("mine_replaceRule_form_group")
        value: page.rule.group

        onEdited: text => page.logic.rule.group = text
    }
    ChoiceSection {
        choices: ["mine_replaceRule_form_exact", "mine_replaceRule_form_fuzzy"]
        current: page.rule.isRegex ? 1 : 0
        title: Trans.tr("mine_replaceRule_form_match")
        visible: page.logic.fromSelection

        onChosen: index => page.logic.setPattern(index === 1)
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_patternHint")
        label: Trans.tr("mine_replaceRule_form_pattern")
        multiline: true
        note: Trans.tr("mine_replaceRule_form_patternHelper")
        value: page.rule.pattern
        warning: page.logic.isBroken ? Trans.tr("form_brokenPattern") : ""

        onEdited: text => page.logic.rule.pattern = text
    }
    Column {
        spacing: 1

        SwitchCell {
            title: Trans.tr("mine_replaceRule_form_regex")
            value: page.rule.isRegex
            width: parent.width

            onChanged: value => page.logic.rule.isRegex = value
        }
        SwitchCell {
            title: Trans.tr("common_enable")
            value: page.rule.isEnabled
            width: parent.width

            onChanged: value => page.logic.rule.isEnabled = value
        }
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_replaceHint")
        label: Trans.tr("mine_replaceRule_form_replace")
        multiline: true
        value: page.rule.replacement

        onEdited: text => page.logic.rule.replacement = text
    }
    Column {
        spacing: 1

        SwitchCell {
            title: Trans.tr("mine_replaceRule_form_scopeTitle")
            value: page.rule.scopeTitle
            width: parent.width

            onChanged: value => page.logic.rule.scopeTitle = value
        }
        SwitchCell {
            title: Trans.tr("mine_replaceRule_form_scopeContent")
            value: page.rule.scopeContent
            width: parent.width

            onChanged: value => page.logic.rule.scopeContent = value
        }
    }
    ChoiceSection {
        readonly property var scopes: [page.logic.bookName, page.logic.sourceName, ""]

        choices: ["mine_replaceRule_form_thisBook", "mine_replaceRule_form_thisSource", "mine_replaceRule_form_all"]
        // Some books have no source.
        current: page.rule.scope === "" ? 2 : scopes.indexOf(page.rule.scope)
        title: Trans.tr("mine_replaceRule_form_selectScope")
        visible: page.logic.fromSelection

        onChosen: index => page.logic.rule.scope = scopes[index]
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_scopeHint")
        label: Trans.tr("mine_replaceRule_form_scope")
        note: Trans.tr("mine_replaceRule_form_scopeHelper")
        value: page.rule.scope

        onEdited: text => page.logic.rule.scope = text
    }
    FormField {
        hint: Trans.tr("mine_replaceRule_form_excludeScopeHint")
        label: Trans.tr("mine_replaceRule_form_excludeScope")
        note: Trans.tr("mine_replaceRule_form_excludeScopeHelper")
        value: page.rule.excludeScope

        onEdited: text => page.logic.rule.excludeScope = text
    }
    FormField {
        check: () => page.logic.hasTimeout ? "" : "form_inputError"
        hint: Trans.tr("mine_replaceRule_form_timeoutHint")
        inputMethodHints: Qt.ImhDigitsOnly
        label: Trans.tr("mine_replaceRule_form_timeout")
        value: page.rule.timeout

        onEdited: text => page.logic.rule.timeout = text
    }
}
