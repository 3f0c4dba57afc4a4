// Lets the user change a text of up to 10 lines: closes with it as it was typed, or with nothing.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    // A press beside it would lose what was typed.
    readonly property bool dismissible: field.text === textBefore
    property alias text: field.text
    property string textBefore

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

    Component.onCompleted: textBefore = field.text

    TextBox {
        id: field
        focus: true
        label: dialog.title
        width: parent.width

        Component.onCompleted: selectAll()
        onSubmitted: Route.close(text)
    }
}
