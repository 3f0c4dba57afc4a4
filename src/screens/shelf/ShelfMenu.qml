// What can be done with the whole shelf.
import QtQuick
import Reader.Ui

PopoverButton {
    id: button

    readonly property var entries: ({
            "empty_button_book": ["library_add", () => Imports.open("book")],
            "shelf_update": ["refresh", () => shelf.logic.update()],
            "shelf_manage": ["checklist", () => shelf.logic.editor.active = true],
            "group_manage": ["folder_open", () => shelf.logic.chooseGroup()],
            "shelf_layout_title": ["tune", () => shelf.openLayout()],
            "shelf_readHistory": ["history", () => Navigator.open("/mine/read_history")],
            "shelf_wlanManage": ["wifi", () => Navigator.open("/wlan")]
        })
    required property var shelf

    label: Trans.tr("common_moreMenu")
    symbol: "more_vert"

    popover: PopoverMenu {
        itemBuilder: key => Trans.tr(key)
        items: Object.keys(button.entries)
        maxWidth: 220
        symbolBuilder: key => button.entries[key][0]

        onSelected: key => button.entries[key][1]()
    }
}
