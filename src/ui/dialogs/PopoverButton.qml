// An icon button that opens a popover:
//   PopoverButton { symbol: "sort"; label: Trans.tr("…"); popover: PopoverMenu { … } }
import QtQuick
import Reader.Ui

IconButton {
    id: button

    property Component popover

    onClicked: Navigator.openPopover(popover, button, {
            "label": label
        })
}
