// The rules for links that the user follows in the browser, and what is to happen to those that match.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property InterceptorLogic logic

    focus: true
    title: Trans.tr("mine_main_interceptor")

    actions: PopoverButton {
        label: Trans.tr("semantic_menu")
        symbol: "add"

        popover: ActionMenu {
            actions: [{
                    "label": "mine_interceptor_default",
                    "symbol": "refresh",
                    "run": () => page.logic.loadDefaults()
                }, {
                    "label": "mine_interceptor_add",
                    "symbol": "add_circle",
                    "run": () => page.logic.add()
                }]
        }
    }

    AdaptiveGrid {
        id: grid
        anchors.bottom: card.top
        anchors.top: parent.top
        focus: true
        itemHeight: 44
        model: page.logic.rules
        padding: 16
        reuseItems: true
        width: parent.width

        delegate: SwipeRow {
            id: row

            required property bool active
            required property string pattern

            actions: [{
                    "label": "common_delete",
                    "symbol": "delete",
                    "danger": true,
                    "run": () => page.logic.remove(row.pattern)
                }, {
                    "label": "common_edit",
                    "symbol": "edit",
                    "run": () => page.logic.edit(row.pattern)
                }]

            onDismissed: page.logic.remove(pattern)

            SwitchCell {
                title: row.pattern
                value: row.active

                onChanged: page.logic.toggle(row.pattern)
            }
        }
    }
    EmptyWidget {
        anchors.fill: grid
        icon: "link"
        load: page.logic.reload
        minHeight: 0
        visible: grid.count === 0

        EmptyButton {
            kind: "outlined"
            text: Trans.tr("mine_interceptor_default")

            onClicked: page.logic.loadDefaults()
        }
        EmptyButton {
            text: Trans.tr("mine_interceptor_add")

            onClicked: page.logic.add()
        }
    }
    Rectangle {
        id: card
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 12
        color: Theme.surfaceContainerLow
        height: column.height + 24
        radius: Theme.radius
        width: parent.width - 24
        x: 12

        Column {
            id: column
            spacing: 12
            width: parent.width - 24
            x: 12
            y: 12

            AppText {
                color: Theme.onSurfaceVariant
                font.pixelSize: 12
                text: Trans.tr("mine_interceptor_tips")
                width: parent.width
                wrapMode: Text.Wrap
            }
            PrefSegments {
                label: "mine_interceptor_interception"
                pref: "interception"
                texts: ["mine_interceptor_popupMenu", "mine_interceptor_directSearch"]
                values: [false, true]
                width: parent.width
            }
        }
    }
}
