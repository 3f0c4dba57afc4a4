// Opens the drawer with the tabs of the program.
import QtQuick
import Reader.Ui

IconButton {
    color: Theme.onSurface
    label: Trans.tr("common_drawer")
    symbol: "menu"
}
