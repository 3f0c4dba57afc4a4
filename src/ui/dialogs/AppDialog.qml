// A dialog that the maker's server or the program describes: app_dialog.h.
import QtQuick
import Reader.Ui

FocusScope {
    id: dialog

    // Only its buttons close it.
    readonly property bool dismissible: false
    readonly property bool fullscreen: logic.fullscreen
    required property AppDialogLogic logic

    implicitHeight: fullscreen ? Window.height : view.item?.implicitHeight ?? 0
    implicitWidth: fullscreen ? Window.width : view.item?.implicitWidth ?? 0

    Loader {
        id: view
        anchors.fill: parent
        focus: true
        sourceComponent: dialog.fullscreen ? promotion : card
    }
    Component {
        id: card
        DialogFrame {
            focus: true
            question: dialog.logic.message
            title: dialog.logic.title

            buttons: [
                AppButton {
                    enabled: dialog.logic.canCancel
                    foreground: Theme.onSurfaceVariant
                    text: dialog.logic.cancelText
                    visible: text !== ""

                    onClicked: Route.close(false)
                },
                AppButton {
                    enabled: dialog.logic.canConfirm
                    text: dialog.logic.confirmText
                    visible: text !== ""

                    onClicked: dialog.logic.confirm()
                }
            ]

            AppDialogContent {
                logic: dialog.logic
                width: parent.width
            }
        }
    }
    Component {
        id: promotion
        Rectangle {
            color: Theme.surface

            // Pictures and pages fill it, and the buttons lie over them; a text keeps clear of these.
            ScrollArea {
                anchors.bottomMargin: content.isText ? 120 : 0
                anchors.fill: parent
                anchors.topMargin: content.isText ? 80 : 0
                padding: content.isText ? 24 : 0

                AppDialogContent {
                    id: content
                    height: isText ? implicitHeight : dialog.height
                    logic: dialog.logic
                    width: parent.width
                }
            }
            AppButton {
                anchors.right: parent.right
                anchors.rightMargin: 20
                anchors.top: parent.top
                anchors.topMargin: 40
                kind: "tonal"
                text: dialog.logic.skipText
                visible: text !== ""

                onClicked: Route.close(false)
            }
            AppButton {
                anchors.bottom: parent.bottom
                anchors.bottomMargin: 60
                anchors.horizontalCenter: parent.horizontalCenter
                kind: "filled"
                text: dialog.logic.jumpText
                visible: text !== ""
                width: Math.min(implicitWidth, parent.width - 32)

                onClicked: dialog.logic.jump()
            }
        }
    }
}
