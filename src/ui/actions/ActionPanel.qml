// A sheet with what can be done to one thing: Navigator.openSheet("Ui/ActionPanel.qml", {actions: …, title: …})
import QtQuick
import Reader.Ui

BottomSheetPanel {
    property alias actions: buttons.actions

    ActionButtons {
        id: buttons
        closeFirst: true
    }
}
