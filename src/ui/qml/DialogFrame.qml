// The card of a dialog: title, content and a row of buttons. The navigator centres it and lays the veil below.
import QtQuick
import Reader.Ui

Rectangle {
    id: dialog

    property alias buttons: buttonRow.data
    default property alias content: body.data
    property string title

    Accessible.name: title
    Accessible.role: Accessible.Dialog
    color: Theme.surfaceContainerHigh
    implicitHeight: column.height + 32
    implicitWidth: 320
    radius: Theme.dialogRadius

    Column {
        id: column
        spacing: 12
        width: parent.width - 40
        x: 20
        y: 20

        AppText {
            font.pixelSize: 16
            font.weight: Font.Bold
            text: dialog.title
            visible: text !== ""
            width: parent.width
            wrapMode: Text.Wrap
        }
        Column {
            id: body
            width: parent.width
        }
        Row {
            id: buttonRow
            anchors.right: parent.right
            spacing: 8
        }
    }
}
