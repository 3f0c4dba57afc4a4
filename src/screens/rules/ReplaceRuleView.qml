// The replace rules beside a book: those that work on it come first.
//   ReplaceRuleView { rules: page.logic.rules }       // a ReplaceRuleList
import QtQuick
import Reader.Screens
import Reader.Ui

FocusScope {
    id: view

    required property ReplaceRuleList rules
    property color textColor: Theme.onSurface

    Binding {
        property: "inSight"
        target: view.rules
        value: view.visible
    }
    SearchHead {
        id: head
        count: Trans.tr("read_toc_total", {
                "total": grid.count
            })
        hint: "[" + Trans.tr("mine_main_replaceRule") + "] " + Trans.tr("mine_replaceRule_hint")
        positive: view.rules.positive
        textColor: view.textColor
        width: parent.width

        onChanged: text => {
            grid.scrollToTop();
            view.rules.search(text);
        }
        onReversed: view.rules.toggleOrder()
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: head.bottom
        focus: true
        fullWidth: 360
        gradual: true
        itemHeight: 72
        model: view.rules.editor.list
        padding: 12
        reuseItems: true
        width: parent.width

        delegate: ReplaceRuleTile {
            rules: view.rules
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "inbox"
        load: view.rules.reload
        visible: grid.count === 0

        EmptyButton {
            preset: "rule"
        }
    }
}
