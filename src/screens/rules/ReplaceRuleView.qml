// The replace rules beside a book: those that work on it come first.
//   ReplaceRuleView { rules: page.logic.rules }       // a ReplaceRuleList
import QtQuick
import Reader.Ui

FocusScope {
    id: view

    required property var rules
    property color textColor: Theme.onSurface

    Binding {
        property: "inSight"
        target: view.rules
        value: view.visible
    }
    Item {
        id: header
        height: 32
        width: parent.width

        AppText {
            anchors.verticalCenter: parent.verticalCenter
            color: view.textColor
            font.pixelSize: 12
            text: Trans.tr("read_toc_total", {
                    "total": grid.count
                })
            x: 16
        }
        AppButton {
            anchors.right: parent.right
            anchors.rightMargin: 8
            anchors.verticalCenter: parent.verticalCenter
            font.pixelSize: 12
            horizontalPadding: 8
            implicitHeight: 28
            text: Trans.tr(view.rules.positive ? "read_toc_reversed" : "read_toc_positive")

            onClicked: view.rules.toggleOrder()
        }
    }
    RTextField {
        id: search
        anchors.left: parent.left
        anchors.margins: 12
        anchors.right: parent.right
        anchors.top: header.bottom
        anchors.topMargin: 4
        color: Theme.surfaceContainerHigh
        hint: "[" + Trans.tr("mine_main_replaceRule") + "] " + Trans.tr("mine_replaceRule_hint")

        onChanged: text => view.rules.search(text)
        onClear: view.rules.search("")
    }
    AdaptiveGrid {
        id: grid
        anchors.bottom: parent.bottom
        anchors.top: search.bottom
        focus: true
        fullWidth: 360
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
