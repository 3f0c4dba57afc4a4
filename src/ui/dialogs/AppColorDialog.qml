// Lets the user choose a colour; closes with it, or with nothing:
//   Navigator.openDialog("Ui/AppColorDialog.qml", {color: logic.seed}, color => { if (color) … })
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    property color color

    implicitWidth: Math.max(300, (Window.width ?? 0) / 2) + 40

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close()
        },
        AppButton {
            fill: Qt.alpha(Theme.secondary, 0.1)
            text: Trans.tr("read_pick")

            onClicked: Route.close(dialog.color)
        }
    ]

    AppColorPicker {
        color: dialog.color
        height: (Window.height ?? 0) / 2
        width: parent.width

        onPicked: color => dialog.color = color
    }
}
