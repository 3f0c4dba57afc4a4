// What can be done with the selected text.
import QtQuick
import Reader.Ui

PopoverMenu {
    required property var selection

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
}
