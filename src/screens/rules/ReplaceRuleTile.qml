// A replace rule in a list: what it changes into what, and where. A press switches it on or off.
//   ReplaceRuleTile { rules: page.logic.rules }       // a ReplaceRuleList
import QtQuick
import Reader.Screens
import Reader.Ui

RecordCell {
    id: tile

    required property bool applies
    required property string group
    required property string name
    required property string pattern
    required property string replacement
    required property bool ruleEnabled
    required property var ruleId
    required property ReplaceRuleList rules
    required property string scope
    // The key of what it works on.
    required property string target

    Accessible.description: Trans.tr("mine_replaceRule_form_pattern") + ": " + pattern
    Accessible.name: name
    editor: rules.editor
    horizontalPadding: 8
    opacity: applies ? 1 : 0.7

    subtitleView: Column {
        width: Math.max(1, parent?.width ?? 0)

        FactLine {
            text: "[" + Trans.tr(tile.target) + "]: " + (tile.scope || Trans.tr("mine_replaceRule_scope_whole"))
        }
        FactLine {
            text: Trans.tr("mine_replaceRule_form_pattern") + ": " + tile.pattern
        }
        FactLine {
            text: Trans.tr("mine_replaceRule_form_replace") + ": " + (tile.replacement || Trans.tr("mine_replaceRule_scope_empty"))
        }
    }
    titleView: Row {
        spacing: 4
        width: Math.max(1, parent?.width ?? 0)

        AppText {
            Accessible.ignored: true
            anchors.verticalCenter: parent.verticalCenter
            elide: Text.ElideRight
            font.pixelSize: 12
            maximumLineCount: 1
            text: tile.name
            textFormat: Text.PlainText
            width: Math.min(implicitWidth, parent.width - (tag.visible ? tag.width + 4 : 0))
        }
        TagWidget {
            id: tag
            Accessible.ignored: true
            anchors.verticalCenter: parent.verticalCenter
            fontSize: 11
            padding: 4
            text: tile.group
            visible: tile.group !== ""
        }
    }
    trailing: [
        AppSwitch {
            Accessible.name: Trans.tr("common_enable") + ": " + tile.name
            anchors.verticalCenter: parent?.verticalCenter
            chosen: tile.ruleEnabled
            leftPadding: 4
            rightPadding: 4
            size: 14

            onClicked: tile.rules.toggle(tile.ruleId, !tile.ruleEnabled)
        },
        PopoverButton {
            anchors.verticalCenter: parent?.verticalCenter
            label: Trans.tr("common_moreMenu")
            padding: 6
            symbol: "more_vert"

            popover: ActionMenu {
                actions: tile.rules.actions(tile.ruleId)
            }
        }
    ]

    onOpened: rules.toggle(ruleId, !ruleEnabled)

    component FactLine: AppText {
        Accessible.ignored: true
        color: Theme.onSurfaceVariant
        elide: Text.ElideRight
        font.pixelSize: 11
        maximumLineCount: 1
        width: parent.width
    }
}
