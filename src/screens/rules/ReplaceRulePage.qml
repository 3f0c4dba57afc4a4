// The rules that rewrite texts while they are read.
import QtQuick
import Reader.Screens
import Reader.Ui

ListPage {
    id: page

    required property ReplaceRuleLogic logic

    editor: logic.rules.editor
    itemHeight: 72
    load: logic.rules.reload
    menu: logic.menu
    searchHint: "[" + Trans.tr("mine_main_replaceRule") + "] " + Trans.tr("mine_replaceRule_hint")

    delegate: ReplaceRuleTile {
        rules: page.logic.rules
    }
    emptyButtons: EmptyButton {
        preset: "rule"
    }

    onSearch: text => logic.rules.search(text)
}
