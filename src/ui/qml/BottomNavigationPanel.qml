// PanelButtons at the foot of a page, as long as `shown`.
import QtQuick
import Reader.Ui

Item {
    default property alias buttons: flow.content
    property bool hasClose: false
    property bool shown: true

    signal close

    ButtonFlow {
        id: flow
        width: parent.width
    }
}
