// Asks before a file of the picture folder is deleted. Closes with true when it is gone; stays when that fails.
import QtQuick
import Reader.Ui

DialogFrame {
    id: dialog

    required property string fileName

    title: Trans.tr("common_confirm")

    buttons: [
        AppButton {
            text: Trans.tr("common_cancel")

            onClicked: Route.close(false)
        },
        AppButton {
            danger: true
            text: Trans.tr("common_confirmDelete")

            onClicked: {
                if (Pictures.removeLocalFile(dialog.fileName))
                    Route.close(true);
            }
        }
    ]

    AppText {
        lineHeight: 1.3
        text: Trans.tr("pref_personalise_backdrop_delete")
        width: parent.width
        wrapMode: Text.Wrap
    }
}
