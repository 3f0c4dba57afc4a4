// A sheet of PanelButtons.
import QtQuick
import Reader.Ui

SheetFrame {
    default property alias buttons: flow.buttons

    bottomPadding: 16
    hasHandle: true
    padding: 8
    topPadding: 16

    ButtonFlow {
        id: flow
    }
}
