// Opens the drawer with the tabs of the program, on a page behind one of them: PageFrame { leading: DrawerButton { } … }
import QtQuick
import Reader.Ui

IconButton {
    color: Theme.onSurface
    label: Trans.tr("common_drawer")
    symbol: "menu"
    // The same page, opened over others, has an arrow back instead.
    visible: Prefs.drawer && Route.closable !== true

    onClicked: Navigator.openDrawer()
}
