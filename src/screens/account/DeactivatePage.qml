// Deletes the user's account, once its name was typed.
import QtQuick
import Reader.Screens
import Reader.Ui

PageFrame {
    id: page

    required property DeactivateLogic logic

    title: Trans.tr("account_deactivateTitle")

    ScrollArea {
        anchors.bottom: button.top
        anchors.top: parent.top
        focus: true
        padding: 16
        width: parent.width

        StretchedColumn {
            spacing: 16
            width: button.width
            x: (parent.width - width) / 2

            AppText {
                color: Theme.error
                font.bold: true
                font.pixelSize: 16
                text: Trans.tr("common_warning")
            }
            AppText {
                lineHeight: 1.5
                text: Trans.tr("account_deactivateTips")
                wrapMode: Text.Wrap
            }
            AppText {
                color: Theme.onSurfaceVariant
                font.pixelSize: 13
                text: Trans.tr("account_deactivateInputHint")
                wrapMode: Text.Wrap
            }
            BoxField {
                id: field
                focus: true
                placeholderText: page.logic.username

                onAccepted: page.logic.submit(text)
            }
        }
    }
    AppButton {
        id: button
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 16
        anchors.horizontalCenter: parent.horizontalCenter
        enabled: page.logic.canConfirm(field.text)
        fill: Theme.errorContainer
        foreground: Theme.onErrorContainer
        height: 44
        text: Trans.tr("account_deactivateConfirm")
        width: Math.min(parent.width - 32, 640)

        onClicked: page.logic.submit(field.text)
    }
}
