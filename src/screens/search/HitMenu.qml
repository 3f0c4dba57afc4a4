// What one can do with a hit of a search.
import QtQuick
import Reader.Ui

PopoverMenu {
    id: menu

    // A HitActions.
    required property var actions
    required property var hit

    itemBuilder: action => Trans.tr(action.key)
    items: actions.actions
    maxWidth: 220
    symbolBuilder: action => action.symbol

    onSelected: action => actions.run(action.key, hit)
}
