// A sheet of PanelButtons.
import QtQuick
import Reader.Ui

SheetFrame {
    default property alias buttons: flow.content

    ButtonFlow {
        id: flow
        width: parent.width
    }
}
