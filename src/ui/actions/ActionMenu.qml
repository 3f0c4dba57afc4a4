// A popover with what can be done to one thing. What doesn't apply is left out.
//   PopoverButton { symbol: "add"; label: Trans.tr("common_moreCommand"); popover: ActionMenu { actions: logic.menu } }
import QtQuick
import Reader.Ui

PopoverMenu {
    property var actions: []

    itemBuilder: action => Trans.tr(action.label)
    items: Array.from(actions).filter(action => action.enabled !== false)
    maxWidth: 220
    symbolBuilder: action => action.symbol

    onSelected: action => action.run()
}
