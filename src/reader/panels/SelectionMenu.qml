// What can be done with the selected text.
import QtQuick
import Reader.Reading
import Reader.Ui

PopoverMenu {
    id: menu

    required property Read3rdSelection selection

    itemBuilder: key => Trans.tr(key)
    items: (selection?.actions() ?? []).concat(["common_copy", "backup_chosen_selectAll"])

    onSelected: key => {
        if (key === "common_copy")
            selection.copy();
        else if (key === "backup_chosen_selectAll")
            selection.selectPage();
        else
            selection.onMenuAction(key);
    }

    // The page below has no keys while the menu is open.
    Shortcut {
        sequences: [StandardKey.Copy]

        onActivated: {
            menu.leave();
            menu.selection.copy();
        }
    }
}
