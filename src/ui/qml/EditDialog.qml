// Lets the user change a text of up to 10 lines: closes with it as it was typed, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    property alias text: field.text

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            text: Trans.tr("common_confirm")

            onClicked: Route.close(field.text)
        }
    ]

    Rectangle {
        border.color: field.activeFocus ? Theme.primary : Theme.outline
        color: "transparent"
        height: Math.min(field.implicitHeight, 220) + 16
        radius: Theme.radius
        width: parent.width

        Flickable {
            id: area
            anchors.fill: parent
            anchors.margins: 8
            clip: true
            contentHeight: field.implicitHeight

            TextEdit {
                id: field
                Accessible.name: dialog.title
                color: Theme.onSurface
                focus: true
                font.family: Theme.fontFamily
                font.pixelSize: 14
                selectByMouse: true
                selectedTextColor: Theme.onPrimaryContainer
                selectionColor: Theme.primaryContainer
                textFormat: TextEdit.PlainText
                width: area.width
                wrapMode: TextEdit.Wrap

                Component.onCompleted: selectAll()
            }
        }
    }
}
