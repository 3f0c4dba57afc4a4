// Asks for a line of text: closes with it, trimmed, or with nothing.
//   Navigator.openDialog("Ui/InputDialog.qml", {title: …, message: …, hint: …, text: …}, text => …)
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    // A press beside it would lose what was typed.
    readonly property bool dismissible: field.text === textBefore
    property string hint
    property string message
    property alias text: field.text
    property string textBefore

    question: message

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            text: Trans.tr("common_confirm")

            onClicked: field.accepted()
        }
    ]

    Component.onCompleted: textBefore = field.text

    AppText {
        bottomPadding: 12
        lineHeight: 1.3
        text: dialog.message
        visible: text !== ""
        width: parent.width
        wrapMode: Text.Wrap
    }
    BoxField {
        id: field
        focus: true
        placeholderText: dialog.hint
        width: parent.width

        onAccepted: Route.close(text.trim())
    }
}
