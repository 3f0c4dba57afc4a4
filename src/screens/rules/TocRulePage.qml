// The rules that find the headings of plain-text novels, and which of them is chosen.
import QtQuick
import Reader.Screens
import Reader.Ui

ListPage {
    id: page

    required property TocRuleLogic logic

    editor: logic.editor
    load: logic.reload
    menu: logic.menu
    title: Trans.tr("mine_main_txtTocRule")

    delegate: RecordCell {
        id: tile

        readonly property bool current: page.logic.chosen == ruleId
        required property string name
        required property string pattern
        required property var ruleId

        chosen: editor.active ? selected : current
        editor: page.editor
        role: editor.active ? Accessible.CheckBox : Accessible.RadioButton
        subtitle: pattern
        title: name

        trailing: [
            Icon {
                anchors.verticalCenter: parent?.verticalCenter
                color: Theme.primary
                name: "check"
                size: 16
                visible: tile.current
            },
            PopoverButton {
                anchors.verticalCenter: parent?.verticalCenter
                label: Trans.tr("common_moreMenu")
                padding: 6
                symbol: "more_vert"

                popover: ActionMenu {
                    actions: page.logic.actions(tile.ruleId)
                }
            }
        ]

        onOpened: page.logic.choose(ruleId)
    }
    emptyButtons: EmptyButton {
        preset: "toc"
    }
    header: AppText {
        bottomPadding: 0
        color: Theme.error
        font.pixelSize: 12
        padding: 16
        text: Trans.tr("mine_txtTocRule_ruleTips")
        visible: page.grid.count > 0
        width: parent?.width ?? 0
        wrapMode: Text.Wrap
    }
}
